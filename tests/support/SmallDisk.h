// A small file system at a folder, of which the test says how much room is left. Mounts need a process of their own:
//
//   void SetUp() override { SmallDisk::RunInOwnProcess(); }
#pragma once

#include <fcntl.h>
#include <sys/mount.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "support/Testing.h"

class SmallDisk {
public:
    explicit SmallDisk(std::string folder) : folder_(std::move(folder)) {
        engine::Files::CreateFolders(folder_);
        if (mount("disk", folder_.c_str(), "tmpfs", 0, "size=96m") != 0) throw engine::IoError("No disk at " + folder_);
    }
    ~SmallDisk() { umount2(folder_.c_str(), MNT_DETACH); }
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;

    void Leave(int kilobytes) {
        Clear();
        struct statvfs disk {};
        statvfs(folder_.c_str(), &disk);
        int file = open(Ballast().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
        EXPECT_EQ(posix_fallocate(file, 0, off_t(disk.f_bavail * disk.f_bsize) - kilobytes * 1024), 0);
        close(file);
    }
    void Clear() { engine::Files::Delete(Ballast()); }

    static void RunInOwnProcess() {
        if (getenv("OWN_MOUNTS")) return;
        if (system("unshare -rm true 2>/dev/null") != 0) GTEST_SKIP() << "Nothing can be mounted here";
        auto& test = *testing::UnitTest::GetInstance()->current_test_info();
        std::string self = std::filesystem::read_symlink("/proc/self/exe");
        std::string name = std::string(test.test_suite_name()) + "." + test.name();
        ASSERT_EQ(system(("OWN_MOUNTS=1 unshare -rm '" + self + "' --gtest_filter=" + name).c_str()), 0);
        GTEST_SKIP() << "It ran in a process of its own";
    }

private:
    std::string Ballast() const { return folder_ + "/ballast"; }
    std::string folder_;
};
