#include "core/ProjectPath.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "io/FileCopyJob.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Copying : testing::Test {
    TestFolder folder;
    FileCopyJob& job = FileCopyJob::Instance();
    std::string log;

    void SetUp() override { ProjectPath::SetFolders(folder.File("save"), folder.File("content")); }
    void TearDown() override {
        ProjectPath::SetFolders("");
        Loop::Reset();
    }
    void Bring(const std::string& name) {
        Files::Write(ProjectPath::StreamingAssetPath() + "/InitialBundle/" + name, "content of " + name);
    }
    void CopyBundle() {
        job.CopyDirectory(
            ProjectPath::InitialBundlePath(), ProjectPath::SAVE_PATH(), "InitialBundle", {"LoadingScreenImage"},
            [this](float done, float total) { log += Format("{0}/{1} ", done, total); }, [this] { log += "end"; });
        log += "| ";
        WaitForPool();
        Loop::Step(0.016);
    }
};

TEST_F(Copying, TheBundleLandsWhereTheLoaderLooks) {
    EXPECT_FALSE(job.DirectoryExists("InitialBundle"));
    CopyBundle();
    EXPECT_EQ(log, "| ");  // nothing to copy, nothing to tell

    std::string loading = "Images/2x/Others/LoadingScreenImage.etc2.pvr";
    Bring(loading);
    Bring("Images/shop.pvr");
    Bring("3DPackages/Avatar/body.efa");
    EXPECT_TRUE(job.DirectoryExists("InitialBundle"));
    job.CopyFile("InitialBundle/" + loading, ProjectPath::InitialBundlePath(), ProjectPath::SAVE_PATH(), true);
    EXPECT_EQ(Files::ReadText(ProjectPath::SAVE_PATH() + loading), "content of " + loading);
    EXPECT_THROW(job.CopyFile("InitialBundle/none", "", ProjectPath::SAVE_PATH(), true), IoError);

    log.clear();
    Files::Write(ProjectPath::SAVE_PATH() + "3DPackages/Avatar", std::string_view("in the way: this copy fails"));
    CopyBundle();
    EXPECT_EQ(log, "1/3 | 2/3 3/3 end");
    EXPECT_EQ(Files::ReadText(ProjectPath::SAVE_PATH() + "Images/shop.pvr"), "content of Images/shop.pvr");
}

TEST_F(Copying, OnlyWhatIsNewerInThePackageReplacesAFile) {
    Bring("Images/shop.pvr");
    const DateTime packed = Files::WriteTime(ProjectPath::InitialBundlePath() + "/Images/shop.pvr");
    const std::string place = ProjectPath::SAVE_PATH() + "Images/shop.pvr";
    for (auto [hours, kept] :
         {std::pair(1, "from the host"), std::pair(0, "from the host"), std::pair(-1, "content of Images/shop.pvr")}) {
        Files::Write(place, std::string_view("from the host"));
        Files::SetWriteTime(place, packed.AddHours(hours));
        CopyBundle();
        EXPECT_EQ(Files::ReadText(place), kept) << hours;
    }
}

TEST_F(Copying, AFolderOnDiskKeepsItsLayout) {
    Files::Write(folder.File("from/a/b.txt"), std::string_view("b"));
    job.CopyFilesFromDirectory(folder.File("from"), folder.File("to"), {}, nullptr, [this] { log += "end"; });
    WaitForPool();
    Loop::Step(0.016);
    EXPECT_EQ(log, "end");
    EXPECT_EQ(Files::ReadText(folder.File("to/a/b.txt")), "b");
}

}  // namespace
