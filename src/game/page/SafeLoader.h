#pragma once

#include <memory>
#include <string>

#include "base/Http.h"
#include "game/page/ModuleParts.h"
#include "game/page/SafeLoaderInfo.h"

namespace tilvora {

/// Brings a module: a part of this program, filled with what a file from outside holds. The file is taken only from the
/// trusted place and only when it is, to the last octet, the one that the configuration knows. Until the part stands
/// whole there is none.
///
///     _loader.contentLoaderInfo.listen(SafeLoaderInfo::COMPLETE, this, &Banner::onLoaded);
///     _loader.load(address);
class SafeLoader : public Owner {
public:
    SafeLoaderInfo contentLoaderInfo;

    /// What was loaded or on its way before is given up.
    void load(const std::string& address);
    void loadBytes(const std::string& file);
    /// What is still to come is not taken any more.
    void close();
    /// The part goes too, wherever it is shown.
    void unload();
    /// None until it stands whole, nor when the place where it was shown has gone.
    NodePtr content() const { return _content && !_content->isDestroyed() ? _content : nullptr; }

private:
    void begin();
    void onReply(HttpReply& reply);
    void take(const std::string& file);
    void onChildAdded();
    void accept(NodePtr part);
    void refuse();

    std::string _digest;  // of the file that is on its way
    std::shared_ptr<ModulePreloader> _preloader;
    NodePtr _content;
};

}  // namespace tilvora
