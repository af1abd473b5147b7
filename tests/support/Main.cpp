#include "engine/base/Log.h"
#include "support/Testing.h"

std::string ProjectFile(const std::string& path) {
    return std::string(PROJECT_FOLDER "/") + path;
}

// What the sound, window and graphics libraries keep until the process ends is not ours to free.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libSDL2\nleak:libdbus\nleak:libasound\nleak:libpulse\nleak:swrast_dri\n";
}
// The sanitizer guesses where libraries keep what belongs to a thread, and a wrong place ends its search with a crash.
extern "C" const char* __asan_default_options();
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}
// The driver that draws without a graphics chip has threads of its own.
extern "C" const char* __tsan_default_suppressions();
extern "C" const char* __tsan_default_suppressions() {
    return "race:swrast_dri\n";
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    engine::Log::SetPrinted(false, true);  // what the game tells on good days would bury the results
    return RUN_ALL_TESTS();
}
