/*
 * Runs named tasks in the order of their dependencies and fills the bar by their weights. Start
 * executes those that depend on nothing; each report through FinishTask adds a weight and executes
 * the tasks that were waiting for it last. When a fill animation ends, CheckIfDone sees whether
 * everything has reported and runs the final callback.
 */
#include "ui/view/StartLoader.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/run/Tween.h"
#include "game/GameManager.h"

using namespace engine;

void LoadObject::Execute() {
    auto loader = Loader.lock();
    // A task without an action does nothing here and has to be reported from outside, as the pool
    // does for its templates.
    if (loader && Todo) Todo(*loader);
}

static void Warn(std::string_view text) {
    if (GameManager::Instance) GameManager::Instance->LogWarning(text);
}

void StartLoader::Add(const std::string& id, std::shared_ptr<LoadObject> loadObject) {
    if (LoadObjectList.Contains(id)) throw ArgumentError("The task " + id + " is there already", "id");
    loadObject->Loader = weak_from_this();
    LoadObjectList.Set(id, std::move(loadObject));
}

void StartLoader::Start(std::function<void()> onFinishAllTasks) {
    OnFinishAllTasks = std::move(onFinishAllTasks);
    // Loops over a copy, since a task may add others or finish while it executes. Tasks added that
    // way are not started by this loop.
    for (auto& [id, task] : LoadObjects(LoadObjectList)) {
        if (!task->DependOnKey.empty()) continue;
        Warn(Format("start {0} now", id));
        task->Execute();
    }
}

bool StartLoader::IsFinished(const std::string& id) const {
    return std::find(finishedTask_.begin(), finishedTask_.end(), id) != finishedTask_.end();
}

void StartLoader::FinishTask(const std::string& id) {
    Warn("Finished: " + id);
    // A repeated report must not add the weight again or execute the dependents twice.
    if (IsFinished(id)) return Warn("return: " + id);
    // Recorded before the dependents are checked, as IsFinished has to count this task too.
    finishedTask_.push_back(id);
    if (auto* task = LoadObjectList.Find(id)) {
        Progress += (*task)->Value;
        if (ProgressBar) {
            FillTo(ProgressBar, Progress, 1).Id("StartLoaderSlider").OnComplete([self = weak_from_this()] {
                if (auto loader = self.lock()) loader->CheckIfDone();
            });
        }
        for (auto& [otherId, other] : LoadObjects(LoadObjectList)) {
            auto& needed = other->DependOnKey;
            if (std::find(needed.begin(), needed.end(), id) == needed.end()) continue;
            // A task that needs a and b stays put when a reports and executes when b does.
            if (std::all_of(needed.begin(), needed.end(), [&](auto& key) { return IsFinished(key); })) other->Execute();
        }
    }
    if (GameManager::Instance) {
        GameManager::Instance->Log("Finished: " + id + ", In Progress: " + Join(OpenTasks(), ","));
    }
}

std::vector<std::string> StartLoader::OpenTasks() const {
    std::vector<std::string> open;
    for (auto& [id, task] : LoadObjectList) {
        if (!IsFinished(id)) open.push_back(id);
    }
    return open;
}

void StartLoader::CheckIfDone() {
    // The weights must bring the bar to 1, or the callback never runs even though every task has
    // reported.
    if (!ProgressBar || ProgressBar->FillAmount() < 1 || finishedTask_.size() < LoadObjectList.size()) return;
    // Taken out before the call, so another fill that completes later finds nothing to run.
    auto done = std::exchange(OnFinishAllTasks, nullptr);
    if (done) done();
    LoadObjectList = {};
}
