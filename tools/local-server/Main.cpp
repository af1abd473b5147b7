// The program around the local server. It prints its address in one line when it can be reached.

#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <filesystem>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "local-server/LocalServer.h"

using namespace engine;
using namespace localserver;

namespace {

// ReadOptions has to agree with this text, defaults included.
constexpr const char* Help = R"(Usage: local-server [options]

  --state FOLDER     where it keeps contests, entries and pictures, beside the player's files unless told;
                     without the folder it begins afresh
  --assets FOLDER    what the asset host serves, "assets" beside this program unless told; may be given several times
  --port N           the one in the game's settings unless told; 0 takes any free one
  --control JSON     slow answers, errors, another time: as a POST to /control, which LocalServer.h describes
  --parent PROCESS   ends together with this process, which started it
  --help             this text
)";

struct Options : LocalServerOptions {
    std::string control;
    int parent = 0;
    bool help = false;
};

// What the game's settings say about its servers: their port and the game's account.
void ReadSettings(Options& options) {
    Value settings = ReadJsonFile(Content::File("settings.json"));
    // Follows the names down through nested objects; the error names the first one that isn't
    // there.
    auto read = [&](std::initializer_list<std::string_view> path) {
        const Value* value = &settings;
        for (std::string_view name : path) {
            value = value->Map() ? value->Map()->Find(name) : nullptr;
            if (!value) throw FormatError("settings.json: \"" + std::string(name) + "\" is missing");
        }
        return value->ToText();
    };
    options.userName = read({"Network", "UserName"});
    options.password = read({"Network", "Password"});
    std::string address = read({"Servers", "Contest", "QRV"});
    options.port = int(ReadInt(Split(address.substr(address.rfind(':') + 1), "/")[0]).value_or(80));
}

Options ReadOptions(int count, char** words) {
    Options options;
    // Read before the command line, whose options then replace these values. A broken settings
    // file therefore fails even with --help.
    ReadSettings(options);
    options.state = Device::PlayerFolder() + "-server";
    for (int i = 1; i < count; ++i) {
        std::string option = words[i];
        // Moves on to the next word, so the loop doesn't take the value for an option.
        auto value = [&]() -> std::string {
            if (++i >= count) throw ArgumentError(option + " needs a value");
            return words[i];
        };
        auto number = [&](int most) {
            auto read = ReadInt(value());
            // The range is checked before the value is narrowed to int; a port of 70000 is
            // refused.
            if (!read || *read < 0 || *read > most) throw ArgumentError(option + " needs a number");
            return int(*read);
        };
        if (option == "--state") {
            options.state = value();
        } else if (option == "--assets") {
            options.assets.push_back(value());
        } else if (option == "--port") {
            options.port = number(65535);
        } else if (option == "--control") {
            options.control = value();
        } else if (option == "--parent") {
            options.parent = number(std::numeric_limits<int>::max());
        } else if (option == "--help" || option == "-h") {
            options.help = true;
        } else {
            throw ArgumentError("Unknown option " + option + "; --help lists all");
        }
    }
    if (options.assets.empty()) {
        // The link leads to the program file itself, so the default doesn't depend on the folder
        // it was started from.
        auto program = std::filesystem::read_symlink("/proc/self/exe");
        options.assets.push_back(program.parent_path() / "assets");
    }
    return options;
}

bool OneOfOursRuns(int port) {
    // Ask gives an empty text when nobody answers, which counts as no.
    return HttpHost::Ask(port, "/control").find("\"local-server\"") != std::string::npos;
}

int Run(const Options& options) {
    // The signals that end a program wait in every thread until they are asked for below.
    sigset_t endings;
    sigemptyset(&endings);
    for (int signal : {SIGTERM, SIGINT, SIGHUP}) sigaddset(&endings, signal);
    // Must come before the server starts its threads, as they inherit the mask. A thread without
    // it could take the signal and end the program before the server is taken down.
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);
    if (options.parent) {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        // The parent may have ended before prctl was called, and then no signal would ever come. A
        // changed parent shows it.
        if (getppid() != options.parent) return 0;
    }

    std::optional<LocalServer> server;
    // Orders are carried out before the address is printed, so whoever waits for that line finds
    // them in force. If the port is taken, emplace throws and leaves `server` empty, which the
    // loop below goes by.
    auto start = [&] {
        server.emplace(options);
        if (!options.control.empty()) server->Control(options.control);
    };
    try {
        start();
        printf("%s\n", server->Address().c_str());
    } catch (const PortInUseError& problem) {
        // A server of ours on the port will do; any other program there is an error.
        if (!OneOfOursRuns(options.port)) {
            throw Error(std::string(problem.what()) +
                        " by another program. End that one, or choose another port in content/settings.json.");
        }
        printf("The local server already runs at http://127.0.0.1:%d/\n", options.port);
        // Without a parent there is no game to look after, and the running server is enough.
        if (!options.parent) return 0;
    }
    // Into a pipe the output is buffered, and the reader would wait for the address in vain.
    fflush(stdout);
    // The other one ends with its own game; ours still needs a server then.
    while (!server) {
        timespec second{1, 0};
        // Sleeps for a second at most but wakes at once for a signal. A timeout gives -1, and the
        // port is looked at again.
        if (sigtimedwait(&endings, nullptr, &second) > 0) return 0;
        if (!OneOfOursRuns(options.port)) start();
    }
    int signal;
    // Returning from here destroys the server in good order, which hangs up on its clients.
    sigwait(&endings, &signal);
    return 0;
}

}  // namespace

int main(int count, char** words) {
    Log::SetPrinted(false, true);
    try {
        Options options = ReadOptions(count, words);
        if (!options.help) return Run(options);
        fputs(Help, stdout);
        return 0;
    } catch (const std::exception& failure) {
        // Reached by wrong options, bad orders and a taken port alike; the exit code 1 tells a
        // calling script.
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
