#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

/// What a test program writes stays apart from what other programs and users write, and goes with it.
const struct OwnFolder {
    OwnFolder() {
        if (mkdtemp(path.data()) == nullptr) {
            std::perror(path.c_str());
            std::abort();
        }
        setenv("TMPDIR", path.c_str(), 1);
        setenv("TEST_TMPDIR", path.c_str(), 1);  // for testing::TempDir()
    }
    ~OwnFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    std::string path = std::filesystem::temp_directory_path() / "tilvora-tests-XXXXXX";
} FOLDER;

}  // namespace
