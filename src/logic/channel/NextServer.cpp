#include "logic/channel/NextServer.h"

#include <algorithm>

namespace tilvora {

bool mayLeaveEnvironment(Way way, int failuresInEnvironment) {
    return way == Way::ToRoom && failuresInEnvironment >= 0;
}

double longestOutage(Way way) {
    // A lift or a tunnel costs no game. A room is not waited for that long.
    return way == Way::ToRoom || way == Way::ToGame ? 15 : 30;
}

NextServer nextServer(Way way, int failures, double lastTry, int failuresInEnvironment) {
    if (lastTry >= longestOutage(way)) return NextServer::None;
    if (way == Way::InSession && failures == 1) return NextServer::Same;
    const bool mayLeave = mayLeaveEnvironment(way, failuresInEnvironment);
    const bool leaves = mayLeave && failures % std::max(1, failuresInEnvironment) == 0;
    return leaves ? NextServer::OtherEnvironment : NextServer::OtherRouter;
}

}  // namespace tilvora
