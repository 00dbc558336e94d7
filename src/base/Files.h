#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Current.h"

namespace tilvora {

/// The application's own folder, which is only read, and the storage folder, which only this user can read.
/// Both are known from the start. A path cannot leave its folder: such a one reads as a missing file.
/// Workers may read and store too.
class Files : public Current<Files> {
public:
    /// "" for the folder "app" beside the program, and for "tilvora" in the user's data directory.
    explicit Files(std::string appDirectory = "", std::string storageDirectory = "");
    ~Files();

    /// Keeps the storage folder from other processes of that kind until this one ends: a game and its servers may share
    /// one. False when another has it.
    bool claimStorage(const std::string& kind);
    /// In place of the user's own folder it may be the next one that is free ("tilvora-2").
    bool claimSomeStorage(const std::string& kind);

    const std::string& appDirectory() const { return _appDirectory; }
    const std::string& storageDirectory() const { return _storageDirectory; }
    /// For what can be made again. Anybody may empty it at any time.
    const std::string& cacheDirectory() const { return _cacheDirectory; }

    /// A file of the application, by its place inside the folder.
    std::optional<std::string> readApp(std::string_view place) const;
    std::optional<std::string> readStored(std::string_view place) const;
    /// Whether there surely is no such file. One that is there may still be unreadable for a moment.
    bool isAbsent(std::string_view place) const;
    /// In one step: whoever reads finds the old or the new content, also after a crash. Answers whether it was done.
    bool store(std::string_view place, std::string_view bytes) const;
    bool removeStored(std::string_view place) const;
    /// Gives a stored file another name.
    bool moveStored(std::string_view from, std::string_view to) const;
    /// One whose content is damaged may still help somebody: it gets a name of its own, and leaves its place.
    bool keepAside(std::string_view place) const;

private:
    bool makeFolderFor(const std::string& path) const;

    bool _isUsers;  // the user's own folder, not one named at the start
    int _claim = -1;
    std::string _appDirectory, _storageDirectory, _cacheDirectory;
};

inline Files& files() {
    return Files::current();
}

}  // namespace tilvora
