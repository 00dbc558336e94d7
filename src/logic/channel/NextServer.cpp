#include "logic/channel/NextServer.h"

#include <algorithm>

namespace tilvora {

double longestOutage(Way way) {
    return way == Way::InSession ? 30 : 15;  // a lift or a tunnel costs no game; a room is not waited for that long
}

NextServer nextServer(Way way, int failures, double lastTry, int failuresInEnvironment) {
    if (lastTry >= longestOutage(way)) return NextServer::None;
    const bool mayLeave = way == Way::ToRoom && failuresInEnvironment >= 0;  // below 0 the configuration forbids it
    if (mayLeave && failures % std::max(1, failuresInEnvironment) == 0) return NextServer::OtherEnvironment;
    const bool stays = !mayLeave && (failures % 2 == 0 || (way == Way::InSession && failures == 1));
    return stays ? NextServer::Same : NextServer::OtherRouter;
}

}  // namespace tilvora
