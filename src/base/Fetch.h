#pragma once

#include <string>

#include "base/Callback.h"

namespace tilvora {

struct Fetched {
    enum Result { Completed, InputOutputError, Refused };  // refused: no address that may be asked for
    Result result = InputOutputError;
    std::string bytes;  // none unless it is completed
    int status = 0;     // of an http server that has answered
};

void startFetch(const std::string& pathOrAddress, Callback<Fetched> done);

/// Brings a packaged file or what stands at an http address, whichever it is; never inside this call.
/// A "?version=..." behind a packaged path is ignored.
///
///     fetch("myresources/audio/Sounds.xml", this, &SoundManager::onList);   // void onList(Fetched&)
template <class Class, class Member>
void fetch(const std::string& pathOrAddress, Class* owner, Member operation) {
    startFetch(pathOrAddress, {owner, operation});
}

}  // namespace tilvora
