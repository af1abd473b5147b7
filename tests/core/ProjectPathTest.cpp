/*
 * Checks how the settings file decides which servers are used, how mistakes in it are reported,
 * and how paths are joined. A test writes its own settings.json and opens it; the Build section
 * then reaches ProjectPath through a BuildManager component in the scene. Settings, scene and
 * folders are shared by the process, so the fixture puts them back after each test.
 */
#include "core/AppMode.h"
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Paths : testing::Test {
    TestFolder folder;
    std::string file = folder.File("settings.json");
    void TearDown() override {
        Scene::Clear();
        ProjectPath::SetFolders("");
        // Opens the regular settings again, because the test's own file goes away with its folder.
        Settings::Open(ProjectFile("content/settings.json"));
    }
};

TEST_F(Paths, ServersFollowTheBuildsLocations) {
    // A location may be given by name or by number: the 8 selects the AWS_STAGE entry under
    // "Contest", as the check of the contest path shows.
    Files::Write(file, std::string_view(R"({
        "Build": {"LoadLocation": "AWS_DEV", "ContestServerLocation": 8, "BundleVersionCode": 12},
        "Mode": {"IsDevelopmentBuild": true},
        "Servers": {"Storage": {"AWS_DEV": "http://bundles/", "FIREBASE": "gs://bucket"},
                    "Contest": {"AWS_STAGE": "https://stage/Prod/"}}})"));
    Settings::Open(file);
    ProjectPath::SetFolders(folder.Path());
    EXPECT_EQ(ProjectPath::STORAGE_PATH(), "");  // nobody has said yet
    // The component has to exist before the paths can be known. The empty answer above was not
    // kept, or the next question would still get it.
    auto& manager = SceneObject::Create("Build").AddComponent<BuildManager>();
    EXPECT_EQ(manager.BuildInfo->BundleVersionCode, 12);
    EXPECT_TRUE(AppMode::IsDevelopmentBuild);
    EXPECT_EQ(ProjectPath::STORAGE_PATH(), "http://bundles/");
    EXPECT_EQ(ProjectPath::CONTEST_SERVER_PATH(), "https://stage/Prod/");
    manager.BuildInfo->LoadLocation = LoadLocation::FIREBASE;
    EXPECT_EQ(ProjectPath::STORAGE_PATH(), "http://bundles/");  // for the rest of the run
    // Setting the folders, even to the same path, makes ProjectPath forget the server path it
    // kept, so the changed location takes effect.
    ProjectPath::SetFolders(folder.Path());
    EXPECT_EQ(ProjectPath::STORAGE_PATH(), "gs://bucket");

    EXPECT_FALSE(ProjectPath::IsTestLocation(LoadLocation::FIREBASE));
    EXPECT_TRUE(ProjectPath::IsTestLocation(LoadLocation::AWS_STAGE));
    EXPECT_TRUE(ProjectPath::IsAWS(LoadLocation::AWS_DEV));
}

TEST_F(Paths, AMistakeInTheSettingsIsNamed) {
    // In turn an unknown name, an unknown enum value, a section of the wrong type and a text that
    // breaks off. The last has no part to name, so the file's name is looked for instead.
    for (auto [text, part] : {std::pair{"{\"Build\": {\"AppCod\": 1}}", "\"AppCod\""},
                              std::pair{"{\"Build\": {\"LoadLocation\": \"MOON\"}}", "\"LoadLocation\""},
                              std::pair{"{\"Build\": 7}", "\"Build\""}, std::pair{"{\"Build\": {", "settings.json"}}) {
        Files::Write(file, std::string_view(text));
        try {
            Settings::Open(file);
            // The mistake may show up on opening or only when the section is read, so both calls
            // stand inside the try.
            Settings::Section<BuildInfo>("Build");
            FAIL() << text;
        } catch (const FormatError& e) {
            EXPECT_NE(std::string(e.what()).find(part), std::string::npos) << e.what();
            EXPECT_NE(std::string(e.what()).find(file), std::string::npos) << e.what();
        }
    }
}

TEST_F(Paths, PartsAreJoinedWithSlashes) {
    EXPECT_EQ(ProjectPath::PathCombine("a\\b", "c"), "a/b/c");
    EXPECT_EQ(ProjectPath::PathCombine("a/", {"b", "c\\d"}), "a/b/c/d");
    // A part that begins with a slash replaces everything before it.
    EXPECT_EQ(ProjectPath::PathCombine("a", {"/b"}), "/b");
    // With nothing to join, the first part is returned untouched, backslash included.
    EXPECT_EQ(ProjectPath::PathCombine("a\\b", {}), "a\\b");
    // Missing folders are created on the way. The returned file is a temporary that is gone by the
    // end of the statement, before the text is read back.
    ProjectPath::CreateFile(folder.File("x/y/z.txt"))->Write("hi", 2);
    EXPECT_EQ(Files::ReadText(folder.File("x/y/z.txt")), "hi");
    Files::Write(file, std::string_view("a file"));
    // No folder can be made below a plain file. That must neither throw nor keep the next folder
    // from being made.
    ProjectPath::CreateFolders({file + "/no", folder.File("yes")});
    EXPECT_TRUE(Files::FolderExists(folder.File("yes")));
}

}  // namespace
