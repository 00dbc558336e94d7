#include "logic/channel/NextServer.h"

#include <algorithm>

namespace tilvora {

double longestOutage(Way way) {
    return way == Way::InSession ? 30 : 15;  // a lift or a tunnel costs no game; a room is not waited for that long
}

NextServer nextServer(Way way, int failures, double lastTry, int failuresInEnvironment) {
    if (lastTry >= longestOutage(way)) return NextServer::None;
    if (way == Way::InSession && failures == 1) return NextServer::Same;
    const bool mayLeave = way == Way::ToRoom && failuresInEnvironment >= 0;  // below 0 the configuration forbids it
    const bool leaves = mayLeave && failures % std::max(1, failuresInEnvironment) == 0;
    return leaves ? NextServer::OtherEnvironment : NextServer::OtherRouter;
}

}  // namespace tilvora
