// Which file belongs to which asset bundle, from a database of its own. What was read once stays in memory until
// another file is set up. Tools ask it; the game itself doesn't.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/database/SQLite.h"

// One line of the list. Number 0 stands for "not found".
struct BundleInfo {
    int BundleInfoId = 0;
    std::string BundleName;  // ends with ".bun"
    std::string BundleSize, BundleMd5, FileName, FileSize, FileMd5;
    std::string Tags;  // of the file; those of levels hold "level-"
    std::string Types;

    static void Describe(engine::TypeBuilder<BundleInfo>& type);
};

class BundleInfoDB {
public:
    using List = std::vector<BundleInfo>;
    using ByName = std::unordered_map<std::string, BundleInfo>;

    static BundleInfoDB& Instance();

    // Without a path the last one is opened anew. Comes before every question.
    void SetupBundleInfoDb(const std::string& path);
    void CloseConnection();

    BundleInfo GetBundleInfoByFileName(const std::string& fileName);
    BundleInfo GetBundleInfoByBundleName(const std::string& bundleName);
    List GetBundleInfoListByBundleName(const std::string& bundleName);  // from any thread
    // Sorts the names into bundles and files; each name that is known gets one line.
    void GetBundleInfosByNameList(const std::vector<std::string>& names, ByName& bundles, ByName& files);
    // A level's tag must be the whole text, others may stand among more.
    List GetBundleInfosByTags(const std::string& tag);

private:
    SQLite::ISQLiteConnection& Connection() const;
    BundleInfo First(const SQLite::Condition& condition) const;
    List All(const SQLite::Condition& condition) const;

    std::string path_;
    std::shared_ptr<SQLite::ISQLiteConnection> connection_;
    ByName byFile_;
    std::unordered_map<std::string, List> byTag_, byBundle_;
    std::mutex byBundleLock_;
};
