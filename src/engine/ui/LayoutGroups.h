// Rows, columns, grids and packed rows of rectangles. Children stand in their order in the tree; inactive ones and
// those that ignore the layout take no room.
#pragma once

#include "engine/ui/Layout.h"

namespace engine {

class LayoutGroup : public LayoutComponent {
    DESCRIBED(LayoutGroup)
public:
    // Left, bottom, right, top.
    Vec4 Padding() const { return padding_; }
    void SetPadding(Vec4 padding) { Change(padding_, padding); }
    // Where the children stand when there is room left.
    Align ChildAlign() const { return align_; }
    void SetChildAlign(Align align) { Change(align_, align); }

    float PreferredWidth() const { return Layout::PreferredWidth(GetRect()); }
    float PreferredHeight() const { return Layout::PreferredHeight(GetRect()); }

protected:
    bool PlacesChildren() const override { return true; }
    std::vector<RectTransform*> Parts() const;
    float PaddingAlong(Axis axis) const;
    // `at` counts from the left or from the top, padding included.
    static void Put(RectTransform& child, Axis axis, float at, float size);

    Vec4 padding_{0};
    Align align_ = Align::UpperLeft;
};

// A row or a column. Each child gets the size that it asks for; with `controlWidth` or `controlHeight` off it keeps its
// own. `expandWidth` and `expandHeight` share what is left over among the children.
class LineLayoutGroup : public LayoutGroup {
    DESCRIBED(LineLayoutGroup)
public:
    float Spacing() const { return spacing_; }
    void SetSpacing(float spacing) { Change(spacing_, spacing); }
    bool ControlWidth() const { return control_[0]; }
    bool ControlHeight() const { return control_[1]; }
    bool ExpandWidth() const { return expand_[0]; }
    bool ExpandHeight() const { return expand_[1]; }
    void SetControlWidth(bool on) { Change(control_[0], on); }
    void SetControlHeight(bool on) { Change(control_[1], on); }
    void SetExpandWidth(bool on) { Change(expand_[0], on); }
    void SetExpandHeight(bool on) { Change(expand_[1], on); }

protected:
    virtual Axis Direction() const = 0;
    void Measure(Axis axis, LayoutSize& size) const override;
    void Place(Axis axis) override;

private:
    LayoutSize Asked(const RectTransform& child, Axis axis) const;
    float spacing_ = 0;
    bool control_[2] = {true, true}, expand_[2] = {false, false};
};

class HorizontalLayoutGroup : public LineLayoutGroup {
protected:
    Axis Direction() const override { return Axis::Horizontal; }
};
class VerticalLayoutGroup : public LineLayoutGroup {
protected:
    Axis Direction() const override { return Axis::Vertical; }
};

// Cells of one size in rows, as many in a row as fit, or `columns` where that is set.
class GridLayoutGroup : public LayoutGroup {
    DESCRIBED(GridLayoutGroup)
public:
    Vec2 CellSize() const { return cell_; }
    void SetCellSize(Vec2 size) { Change(cell_, size); }
    Vec2 Spacing() const { return spacing_; }
    void SetSpacing(Vec2 spacing) { Change(spacing_, spacing); }
    int Columns() const { return columns_; }
    void SetColumns(int columns) { Change(columns_, columns); }

protected:
    void Measure(Axis axis, LayoutSize& size) const override;
    void Place(Axis axis) override;

private:
    int ColumnsFor(float width, int count) const;
    Vec2 cell_{100}, spacing_{0};
    int columns_ = 0;
};

// Children of different sizes side by side in rows, the bigger ones first: chips of a filter, tags of a product.
class PackingLayoutGroup : public LayoutGroup {
    DESCRIBED(PackingLayoutGroup)
public:
    Vec2 Spacing() const { return spacing_; }
    void SetSpacing(Vec2 spacing) { Change(spacing_, spacing); }
    bool BiggerFirst() const { return biggerFirst_; }
    void SetBiggerFirst(bool on) { Change(biggerFirst_, on); }

protected:
    void Measure(Axis axis, LayoutSize& size) const override;
    void Place(Axis axis) override;

private:
    struct Spot {
        RectTransform* child;
        Vec2 at, size;
    };
    std::vector<Spot> Pack(float width, Vec2& used) const;
    Vec2 spacing_{0};
    bool biggerFirst_ = true;
};

// Gives its own rectangle the size that the content asks for.
class ContentSizeFitter : public LayoutComponent {
    DESCRIBED(ContentSizeFitter)
public:
    enum class FitMode { Unconstrained, Minimum, Preferred };
    FitMode Horizontal() const { return modes_[0]; }
    FitMode Vertical() const { return modes_[1]; }
    void SetHorizontal(FitMode mode) { Change(modes_[0], mode); }
    void SetVertical(FitMode mode) { Change(modes_[1], mode); }

protected:
    bool FitsItself() const override { return true; }
    void Fit(Axis axis) override;

private:
    FitMode modes_[2] = {FitMode::Unconstrained, FitMode::Unconstrained};
};

// Keeps width / height of its rectangle at one ratio.
class AspectRatioFitter : public LayoutComponent {
    DESCRIBED(AspectRatioFitter)
public:
    enum class AspectMode { None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent };
    AspectMode Mode() const { return mode_; }
    void SetMode(AspectMode mode) { Change(mode_, mode); }
    float AspectRatio() const { return ratio_; }
    void SetAspectRatio(float ratio) { Change(ratio_, std::max(ratio, 0.001f)); }

protected:
    bool FitsItself() const override { return mode_ != AspectMode::None; }
    bool LooksAtParent() const override { return mode_ >= AspectMode::FitInParent; }
    void Fit(Axis axis) override;

private:
    AspectMode mode_ = AspectMode::WidthControlsHeight;
    float ratio_ = 1;
};

}  // namespace engine
