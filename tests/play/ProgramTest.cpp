// The game program as it is started from a terminal.

#include <sys/wait.h>

#include "engine/file/Files.h"
#include "engine/file/HeldFile.h"
#include "support/Testing.h"

using engine::Files;

namespace {

struct Outcome {
    int code;
    std::string text;  // all that it printed
};

// A copy of the program with content of its own.
struct ProgramTest : testing::Test {
    void SetUp() override {
        auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        std::filesystem::copy_file(build / "kovrel", folder.File("kovrel"));
        std::filesystem::create_directories(folder.File("content"));
        for (const char* part : {"settings.json", "shaders", "style"}) {
            std::filesystem::create_symlink(ProjectFile(std::string("content/") + part),
                                            folder.File(std::string("content/") + part));
        }
        std::filesystem::create_symlink(build / "content/sprites", folder.File("content/sprites"));
        Files::Write(folder.File("content/scene.xml"), "<scene><node name=\"Main\"><Camera/></node></scene>");
    }
    Outcome Run(const std::string& options) { return Shell("./kovrel --data player " + options); }
    Outcome Shell(const std::string& command) {
        std::string all =
            "cd " + folder.Path().string() + "; export ASAN_OPTIONS=detect_leaks=0; exec 2>&1; " + command;
        FILE* pipe = popen(all.c_str(), "r");
        Outcome outcome;
        for (int c; (c = fgetc(pipe)) != EOF;) outcome.text += char(c);
        outcome.code = WEXITSTATUS(pclose(pipe));
        return outcome;
    }
    TestFolder folder;
};

}  // namespace

TEST_F(ProgramTest, RunsFramesAndScriptsWithoutAWindow) {
    Files::Write(folder.File("steps.txt"), "until Main\nwait 130\nshot steps.png\n");
    Outcome outcome = Run("--headless --frames 30 --size 64x96 --shot last.png");
    EXPECT_EQ(outcome.code, 0) << outcome.text;
    EXPECT_EQ(outcome.text, "");
    EXPECT_EQ(Files::ReadText(folder.File("last.png")).substr(16, 8), std::string("\0\0\0\x40\0\0\0\x60", 8));
    EXPECT_EQ(Run("--headless --size 16x16 --script steps.txt").code, 0);  // 130 seconds that nobody sits through
    EXPECT_TRUE(Files::Exists(folder.File("steps.png")));
}

TEST_F(ProgramTest, EndsWhenItIsAskedTo) {
    Files::Write(folder.File("steps.txt"), "shot running.png\nwait 100000000\n");
    for (const char* ending : {"INT", "TERM"}) {
        Outcome outcome = Shell(std::string("./kovrel --data player --headless --size 16x16 --script steps.txt & "
                                            "until [ -e running.png ] || ! kill -0 $!; do sleep 0.1; done; kill -") +
                                ending + " $!; wait $!");
        EXPECT_NE(outcome.text.find("steps.txt:2: the game ended"), std::string::npos) << ending << outcome.text;
        Files::Delete(folder.File("running.png"));
    }
}

// Two copies with the same player would undo what the other one stores.
TEST_F(ProgramTest, OpensOnceForEachPlayer) {
    std::optional<engine::HeldFile> other(folder.File("player/playing"));
    Outcome outcome = Run("--headless --frames 1");
    EXPECT_EQ(outcome.code, 1);
    EXPECT_EQ(outcome.text, "The game is open already.\n");
    other.reset();
    EXPECT_EQ(Run("--headless --frames 1").code, 0);
}

TEST_F(ProgramTest, EndsWithOneLineAboutWhatIsWrong) {
    Files::Write(folder.File("steps.txt"), "wait 1\njump\n");
    Files::Write(folder.File("long.txt"), "wait 0\nwait 9\n");
    struct {
        const char *options, *file, *content, *line;
    } const cases[] = {
        {"--fast", "", "", "Unknown option --fast; --help lists all"},
        {"--frames 0", "", "", "--frames needs a number above 0, not \"0\""},
        {"--script none.txt", "", "", "none.txt"},
        {"--headless --script steps.txt", "", "", "steps.txt:2: there is no step \"jump\""},
        {"--headless --frames 5 --script long.txt", "", "", "long.txt:2: the game ended before this step was done"},
        {"--headless --frames 1", "views/Bad.xml", "<node>\n <Banana/>\n</node>",
         "views/Bad.xml:2: there is no component \"Banana\""},
        {"--headless --frames 1", "scene.xml", "<scene>\n\n<node></scene>", "scene.xml:3: "},
        {"--headless --frames 1", "settings.json", "{\n\"Build\": {\n", "settings.json:3: "},
    };
    for (auto& one : cases) {
        if (*one.file) {
            std::filesystem::remove(folder.File(std::string("content/") + one.file));
            Files::Write(folder.File(std::string("content/") + one.file), one.content);
        }
        Outcome outcome = Run(one.options);
        EXPECT_EQ(outcome.code, 1) << one.options;
        EXPECT_NE(outcome.text.find(one.line), std::string::npos) << outcome.text;
        EXPECT_EQ(std::count(outcome.text.begin(), outcome.text.end(), '\n'), 1) << outcome.text;
        if (std::string_view(one.file).starts_with("views")) Files::DeleteFolder(folder.File("content/views"));
    }
}
