#include "support/Testing.h"

#include <stdlib.h>

TestFolder::TestFolder() {
    std::string pattern = (std::filesystem::temp_directory_path() / "kovrel-test-XXXXXX").string();
    if (!mkdtemp(pattern.data())) throw std::runtime_error("no folder for the test: " + pattern);
    path_ = pattern;
}

TestFolder::~TestFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
}
