// What the developers' panel does: it keeps the log and the statistics, and offers what testers need: experience,
// products, letters, advertisements and switches. It is there in developer mode only.
#pragma once

#include <mutex>

#include "engine/base/Log.h"
#include "engine/run/Routine.h"
#include "engine/ui/Button.h"
#include "screens/shell/LogElementView.h"

struct DebugButtonInfo {
    std::string Text;
    std::function<void(engine::Button&)> Action;
};

class DebugViewModel : public BaseViewModel {
public:
    using Rows = std::vector<std::shared_ptr<LogElementViewModel>>;
    static constexpr int MostRows = 1000;  // of each list

    Rows Logs;              // the oldest first
    Rows StatsLogs;         // the newest first
    bool Minimize = false;  // its change slides the panel out
    std::shared_ptr<LogElementViewModel> LatestLog, LatestStatLog;
    bool ShowDebugUI = true;
    int day = 0;  // whose new products "Show reward" draws again
    std::vector<DebugButtonInfo> DebugButtonInfoList;

    void OnViewShowing() override;
    void Close() override;
    void AddButton(std::string text, std::function<void(engine::Button&)> action);
    // On any thread.
    void HandleLog(const std::string& condition, const std::string& stackTrace, engine::LogType type);
    static std::string ColorRichText(const engine::Color& color, std::string_view text);
    static void UpdateNewTagsProducts(int day);
    static bool GetCanFeatureLock();
    void BindStats();

private:
    void AddFlag(std::string label, std::function<bool()> get, std::function<void(bool)> set);
    void Relabel(engine::Button& button, const std::string& text);
    void AddPlayerButtons();
    void AddGameButtons();
    void AddSystemButtons();
    void TrackLog(bool on);
    void AddLog(const std::string& condition, const std::string& stackTrace, engine::LogType type);
    void AddStat();
    static engine::Routine UnlockAllProducts();

    bool isTrackingLog_ = false;
};
