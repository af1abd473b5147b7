#include "support/Testing.h"

std::string ProjectFile(const std::string& path) {
    return std::string(PROJECT_FOLDER "/") + path;
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
