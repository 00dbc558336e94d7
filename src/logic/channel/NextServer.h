#pragma once

namespace tilvora {

/// What the game channel is connected for.
enum class Way {
    ToRoom,      // any environment will do
    ToGame,      // back to a game that runs: only its own environment knows of it
    ForGoodbye,  // to end a session there: each router is tried once, since `Goodbye` repeats it
    InSession,   // a router has answered us
};

enum class NextServer { Same, OtherRouter, OtherEnvironment, None };

/// Whether a room is looked for in other environments, too. The configuration forbids that by a number below 0.
bool mayLeaveEnvironment(Way way, int failuresInEnvironment);

/// Seconds from the first failure to the beginning of the last try.
double longestOutage(Way way);

/// Where the channel connects after a connection that did not open, was closed, or did not take our key.
///
///     failures in a row    to a room           to a running game    in a session
///     1                    next router         next router          the same
///     2                    next environment    next router          next router
///     3                    next router         next router          next router
///     ...                  for 15 s            for 15 s             for 30 s
///
/// A server that has not failed yet is tried at once. When all have, another round begins after 5 s, at first after 2.
/// `lastTry` is when the last try began, in seconds from the first failure.
NextServer nextServer(Way way, int failures, double lastTry, int failuresInEnvironment);

}  // namespace tilvora
