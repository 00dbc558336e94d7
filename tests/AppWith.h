/*
 * Builds a temporary copy of the application's folder out of links, with only Config.xml written
 * anew, so the original stays unchanged.
 */
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include "base/TextTools.h"

namespace tilvora {

/// The application's own folder, with these sections of its configuration in place of its own. For
/// `PlatformOptions::appDirectory`.
inline std::string appWith(const std::string& sections) {
    namespace fs = std::filesystem;
    const fs::path own = fs::read_symlink("/proc/self/exe").parent_path() / "app";
    // The process id keeps test programs that run side by side apart; a second call in one process
    // replaces the first folder.
    const fs::path made = fs::path(testing::TempDir()) / ("tilvora-app-" + std::to_string(::getpid()));
    fs::remove_all(made);
    fs::create_directories(made);
    for (const auto& entry : fs::directory_iterator(own)) {
        if (entry.path().filename() != "Config.xml") fs::create_symlink(entry.path(), made / entry.path().filename());
    }
    std::stringstream configuration;
    configuration << std::ifstream(own / "Config.xml").rdbuf();
    // The sections go in right behind the opening tag, ahead of the file's own.
    std::ofstream(made / "Config.xml") << replaceFirst(configuration.str(), "<data>", "<data>" + sections);
    return made.string();
}

}  // namespace tilvora
