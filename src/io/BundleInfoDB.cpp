/*
 * Looks up lines of an SQLite table of files and bundles and keeps the answers in maps.
 * SetupBundleInfoDb comes first: it opens the connection and empties the maps. Questions that the
 * maps can't answer go through First or All, which throw when no connection is open. Closing
 * leaves the maps filled, so what they hold is still answered afterwards.
 */
#include "io/BundleInfoDB.h"

#include "engine/base/Log.h"

using SQLite::Col;
using SQLite::SQLiteOpenFlags;

void BundleInfo::Describe(engine::TypeBuilder<BundleInfo>& type) {
    using Described = BundleInfo;
    type.Table("bundle_info");
    // SQLite numbers such rows from 1, which leaves 0 free for "not found".
    type.Field<&BundleInfo::BundleInfoId>("BundleInfoId",
                                          {.column = "bundle_info_id", .key = true, .autoIncrement = true});
    COLUMNS(BundleName, BundleSize, BundleMd5, FileName, FileSize, FileMd5, Tags, Types);
}

BundleInfoDB& BundleInfoDB::Instance() {
    static BundleInfoDB instance;
    return instance;
}

void BundleInfoDB::SetupBundleInfoDb(const std::string& path) {
    if (!path.empty()) path_ = path;
    // FullMutex lets threads share the connection, which the list by bundle name needs. Create
    // makes an empty database when the file is missing.
    connection_ = std::make_shared<SQLite::SQLiteConnection>(
        path_, SQLiteOpenFlags::ReadWrite | SQLiteOpenFlags::Create | SQLiteOpenFlags::FullMutex, false);
    // These answers came from the file that was open before.
    byFile_.clear();
    byTag_.clear();
    std::lock_guard hold(byBundleLock_);
    byBundle_.clear();
}

void BundleInfoDB::CloseConnection() {
    if (!connection_) return;
    engine::Log::Line("<color=red>close bundle info db connection</color>");
    try {
        connection_->Close();
        // Dropped only after a successful Close; when that throws, the connection stays set.
        connection_ = nullptr;
    } catch (const std::exception& e) {
        engine::Log::Exception(e);
    }
}

SQLite::ISQLiteConnection& BundleInfoDB::Connection() const {
    if (!connection_) throw engine::InvalidOperationError("No list of bundles was set up.");
    return *connection_;
}

// Gives a line with number 0 when nothing fits, so callers test the number and need no pointer.
BundleInfo BundleInfoDB::First(const SQLite::Condition& condition) const {
    auto row = Connection().Table<BundleInfo>().Where(condition).FirstOrDefault();
    return row && row->BundleInfoId > 0 ? *row : BundleInfo();
}

BundleInfoDB::List BundleInfoDB::All(const SQLite::Condition& condition) const {
    List all;
    for (auto& row : Connection().Table<BundleInfo>().Where(condition).Deferred()) all.push_back(std::move(*row));
    return all;
}

BundleInfo BundleInfoDB::GetBundleInfoByFileName(const std::string& fileName) {
    if (fileName.empty()) return {};
    if (auto known = byFile_.find(fileName); known != byFile_.end()) return known->second;
    BundleInfo info = First(Col(&BundleInfo::FileName) == fileName);
    // Misses aren't kept: an unknown name goes to the database each time.
    if (info.BundleInfoId > 0) byFile_[fileName] = info;
    return info;
}

BundleInfo BundleInfoDB::GetBundleInfoByBundleName(const std::string& bundleName) {
    // Any remembered file of the bundle will do. If the bundle holds a.png and b.png and only
    // b.png was asked for before, the line of b.png is returned.
    for (auto& [file, info] : byFile_)
        if (info.BundleName == bundleName) return info;
    return First(Col(&BundleInfo::BundleName) == bundleName);
}

BundleInfoDB::List BundleInfoDB::GetBundleInfoListByBundleName(const std::string& bundleName) {
    // Held during the query as well, so two threads that ask for the same bundle read it once. The
    // list is returned as a copy, which a later change of the map can't touch.
    std::lock_guard hold(byBundleLock_);
    if (auto known = byBundle_.find(bundleName); known != byBundle_.end()) return known->second;
    List list = All(Col(&BundleInfo::BundleName) == bundleName);
    if (!list.empty()) byBundle_[bundleName] = list;
    return list;
}

void BundleInfoDB::GetBundleInfosByNameList(const std::vector<std::string>& names, ByName& bundles, ByName& files) {
    std::vector<std::string> bundleNames, fileNames;
    for (auto& name : names) (name.ends_with(".bun") ? bundleNames : fileNames).push_back(name);
    bundles.clear();
    files.clear();
    // A bundle has a line for each of its files; try_emplace keeps the first and passes over the
    // others.
    if (!bundleNames.empty())
        for (auto& info : All(Col(&BundleInfo::BundleName).In(bundleNames))) bundles.try_emplace(info.BundleName, info);
    if (!fileNames.empty())
        for (auto& info : All(Col(&BundleInfo::FileName).In(fileNames))) files.try_emplace(info.FileName, info);
}

BundleInfoDB::List BundleInfoDB::GetBundleInfosByTags(const std::string& tag) {
    if (tag.empty()) return {};
    // An empty list is remembered too, so a tag that nothing carries is looked up once.
    auto [known, isNew] = byTag_.try_emplace(tag);
    if (isNew) {
        const bool level = tag.find("level-") != std::string::npos;
        // As part of a text, "level-1" would also find "level-12", so levels are compared whole.
        // For other tags "red" finds "blue,red", but also "bored".
        known->second = All(level ? Col(&BundleInfo::Tags) == tag : SQLite::Condition("instr(tags, ?) > 0", {tag}));
    }
    return known->second;
}
