// A list of log lines. A tap opens a line to its full height, another one closes it.
#pragma once

#include "engine/ui/DataList.h"
#include "engine/ui/LayoutGroups.h"
#include "screens/shell/LogElementView.h"

struct MyParams : engine::ListParams {
    DESCRIBED(MyParams)
};

struct MyVH : engine::ViewsHolder {
    engine::Ref<::LogElementView> LogElementView;
    void CollectViews() override { LogElementView = Root<::LogElementView>(); }
};

// A line outside of the screen that tells how high a text gets.
struct FitterVH : MyVH {
    engine::Ref<engine::ContentSizeFitter> CSF;
    void CollectViews() override;
};

class DebugElementListAdapter : public engine::ListAdapter<MyParams, MyVH> {
public:
    using Row = std::shared_ptr<LogElementViewModel>;
    engine::DataList<Row> Data{*this};

    // Only the first action counts; it runs as soon as the list is ready.
    void InitAdapter(engine::Action<> initAction);
    void SetItem(std::vector<Row> items) { Data.Reset(std::move(items)); }
    void AddOneItemAtEnd(Row item) { Data.Append(std::move(item)); }
    void AddOneItemAtStart(Row item) { Data.Insert(0, {std::move(item)}); }

    void OnStart() override;
    void OnUpdate() override;
    void OnDisabled() override;

protected:
    std::unique_ptr<MyVH> CreateViewsHolder(int itemIndex) override;
    void UpdateViewsHolder(MyVH& holder) override;
    void UpdateItemSizeOnTwinPass(engine::ViewsHolder& holder) override;
    void OnItemCountChanged(int before, int now) override;
    void OnAreaResized() override;

private:
    struct Expanding {
        int index;
        double start;
        float from, to;
    };
    static constexpr float ExpandSeconds = 0.2f;

    double Now() const;
    void OnExpandCollapseButtonClicked(const MyVH& holder);
    void AdvanceExpandCollapseAnimation(bool finish = false);
    float UpdateAndGetModelExpandedSize(LogElementViewModel& row);
    float UpdateAndGetModelCurrentSize(LogElementViewModel& row);

    FitterVH fitter_;
    std::optional<Expanding> expanding_;
    bool initCalled_ = false;
};
