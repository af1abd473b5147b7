// Fills the bar of the loading screen from a small graph of named tasks. Each has a weight, its share of the bar, and
// the tasks that must be done before it starts.
#pragma once

#include "engine/base/Action.h"
#include "engine/base/OrderedMap.h"
#include "engine/ui/Image.h"

class StartLoader;

struct LoadObject {
    LoadObject(engine::Action<StartLoader&> toDo, float value, std::vector<std::string> dependOnKey = {})
        : Todo(std::move(toDo)), Value(value), DependOnKey(std::move(dependOnKey)) {}
    void Execute();

    engine::Action<StartLoader&> Todo;
    float Value = 0;
    std::weak_ptr<StartLoader> Loader;
    std::vector<std::string> DependOnKey;
};
using LoadObjects = engine::OrderedMap<std::string, std::shared_ptr<LoadObject>>;

// Main thread only.
class StartLoader : public std::enable_shared_from_this<StartLoader> {
public:
    explicit StartLoader(engine::Ref<engine::Image> progressBarImage) : ProgressBar(std::move(progressBarImage)) {}

    void Add(const std::string& id, std::shared_ptr<LoadObject> loadObject);
    // `onFinishAllTasks` runs once, when every task has reported and the bar is full.
    void Start(std::function<void()> onFinishAllTasks);
    // A task's report; a second one has no effect.
    void FinishTask(const std::string& id);
    // Registered ones that haven't reported.
    std::vector<std::string> OpenTasks() const;

    engine::Ref<engine::Image> ProgressBar;
    LoadObjects LoadObjectList;
    std::function<void()> OnFinishAllTasks;
    float Progress = 0;

private:
    bool IsFinished(const std::string& id) const;
    void CheckIfDone();

    std::vector<std::string> finishedTask_;
};
