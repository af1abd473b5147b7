/*
 * Turns the wishes of children into positions and sizes, and those of a rectangle's content or
 * parent into its own size. Measuring and placing share their arithmetic: Asked for lines,
 * ColumnsFor for grids and Pack for packed rows, so what a group asks for matches what it later
 * does. Measuring raises what other parts of the same rectangle asked for and does not lower it.
 * Heights of grids and packed rows are worked out from the current width, so the horizontal pass
 * has to come first.
 */
#include "engine/ui/LayoutGroups.h"

#include "engine/base/Common.h"

namespace engine {

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& type) {
    type.Base<LayoutComponent>();
    PROPERTIES(Padding, ChildAlign);
}
void LineLayoutGroup::Describe(TypeBuilder<LineLayoutGroup>& type) {
    type.Base<LayoutGroup>();
    PROPERTIES(Spacing, ControlWidth, ControlHeight, ExpandWidth, ExpandHeight);
}
void GridLayoutGroup::Describe(TypeBuilder<GridLayoutGroup>& type) {
    type.Base<LayoutGroup>();
    PROPERTIES(CellSize, Spacing, Columns);
}
void PackingLayoutGroup::Describe(TypeBuilder<PackingLayoutGroup>& type) {
    type.Base<LayoutGroup>();
    PROPERTIES(Spacing, BiggerFirst);
}
void ContentSizeFitter::Describe(TypeBuilder<ContentSizeFitter>& type) {
    type.Base<LayoutComponent>();
    PROPERTIES(Horizontal, Vertical);
}
void AspectRatioFitter::Describe(TypeBuilder<AspectRatioFitter>& type) {
    type.Base<LayoutComponent>();
    PROPERTIES(Mode, AspectRatio);
}

// Looks at the child's own switch, not at those above it, so a group can also be measured while a
// parent is inactive.
std::vector<RectTransform*> LayoutGroup::Parts() const {
    std::vector<RectTransform*> parts;
    for (Transform* child : GetTransform().Children()) {
        RectTransform* rect = RectTransform::From(child);
        if (!rect || !rect->Owner().ActiveSelf()) continue;
        auto* element = rect->Owner().GetComponent<LayoutElement>();
        if (!element || !element->Enabled() || !element->IgnoreLayout()) parts.push_back(rect);
    }
    return parts;
}
// Padding is left, bottom, right, top: x and z lie along the width, y and w along the height.
float LayoutGroup::PaddingAlong(Axis axis) const {
    return axis == Axis::Horizontal ? padding_.x + padding_.z : padding_.y + padding_.w;
}
void LayoutGroup::Put(RectTransform& child, Axis axis, float at, float size) {
    child.SetInsetAndSize(axis == Axis::Horizontal ? Edge::Left : Edge::Top, at, size);
}

// Without control the minimum equals the preferred size, so Place has nothing to squeeze.
// Expanding gives a share of at least 1 and keeps a bigger one.
LayoutSize LineLayoutGroup::Asked(const RectTransform& child, Axis axis) const {
    LayoutSize size;
    if (control_[int(axis)]) {
        size = Layout::Measure(child, axis);
    } else {
        size.min = size.preferred = child.Size()[int(axis)];
    }
    if (expand_[int(axis)]) size.flexible = std::max(1.f, size.flexible);
    return size;
}

// Sums along the line, takes the biggest across it. Children that prefer 30 and 50, with spacing
// 10 and padding 5 on each side, make a row 100 wide but a column 60 wide.
void LineLayoutGroup::Measure(Axis axis, LayoutSize& size) const {
    LayoutSize total;
    auto parts = Parts();
    for (RectTransform* child : parts) {
        LayoutSize one = Asked(*child, axis);
        if (axis == Direction()) {
            total.min += one.min, total.preferred += one.preferred, total.flexible += one.flexible;
        } else {
            total.min = std::max(total.min, one.min);
            total.preferred = std::max(total.preferred, one.preferred);
            total.flexible = std::max(total.flexible, one.flexible);
        }
    }
    float fixed = PaddingAlong(axis);
    // The size is unsigned: without the check for empty, 0 - 1 would wrap to a huge number of
    // gaps.
    if (axis == Direction() && !parts.empty()) fixed += spacing_ * float(parts.size() - 1);
    size.min = std::max(size.min, total.min + fixed);
    size.preferred = std::max(size.preferred, total.preferred + fixed);
    size.flexible = std::max(size.flexible, total.flexible);
}

void LineLayoutGroup::Place(Axis axis) {
    auto parts = Parts();
    int i = int(axis);
    // Vertical places count from the top, so the start is the top padding, `w`.
    float start = axis == Axis::Horizontal ? padding_.x : padding_.w, share = AlignShare(align_)[i];
    float room = GetRect().Size()[i] - PaddingAlong(axis);
    if (axis != Direction()) {
        for (RectTransform* child : parts) {
            LayoutSize asked = Asked(*child, axis);
            // Across the line a flexible child fills the room, others take at most the room, and
            // the minimum wins over both. With room 100, preferred 150 and minimum 120 the child
            // gets 120 and, when centred, begins 10 before the start.
            float size = !control_[i]         ? asked.preferred
                         : asked.flexible > 0 ? std::max(room, asked.min)
                                              : std::max(std::min(room, asked.preferred), asked.min);
            Put(*child, axis, start + (room - size) * share, size);
        }
        return;
    }
    room -= spacing_ * float(std::max<size_t>(parts.size(), 1) - 1);
    std::vector<LayoutSize> asked;
    LayoutSize total;
    for (RectTransform* child : parts) {
        LayoutSize one = Asked(*child, axis);
        total.min += one.min, total.preferred += one.preferred, total.flexible += one.flexible;
        asked.push_back(one);
    }
    float over = room - total.preferred, squeeze = 0;
    // Everyone gives up the same part of the way from preferred to minimum. Preferred 100 and 60,
    // minimum 40 and 60, room 130: 30 of 60 is missing, squeeze is 0.5, and the sizes become 70
    // and 60. At 1 all stand at their minimum and may run over the end. Equal totals would divide
    // by 0.
    if (over < 0 && total.preferred > total.min) squeeze = std::min(1.f, -over / (total.preferred - total.min));
    // Alignment shifts the line when no child is flexible; otherwise the children use up the free
    // room themselves.
    float at = start + (over > 0 && total.flexible <= 0 ? over * share : 0);
    for (size_t k = 0; k < parts.size(); ++k) {
        // With 60 left over and shares of 1 and 2, the children get 20 and 40 more.
        float extra = over > 0 && total.flexible > 0 ? over * asked[k].flexible / total.flexible : 0;
        float size = asked[k].preferred - (asked[k].preferred - asked[k].min) * squeeze;
        if (control_[i]) {
            Put(*parts[k], axis, at, size + extra);
        } else {
            // A child that keeps its size stands inside its wider slot as the alignment says; the
            // slot still takes the extra room.
            Put(*parts[k], axis, at + extra * share, size);
        }
        at += size + extra + spacing_;
    }
}

int GridLayoutGroup::ColumnsFor(float width, int count) const {
    if (columns_ > 0) return columns_;
    // n cells have n - 1 gaps, so one more gap is added to the room before dividing. 320 wide with
    // cells of 100 and spacing 10 gives 330 / 110, so 3 columns; the 0.01 keeps rounding from
    // making that 2.
    float room = width - PaddingAlong(Axis::Horizontal) + spacing_.x + 0.01f;
    // At least 1, since callers divide by it, and at most the number of children, so that a short
    // row is aligned by the width it really uses.
    return std::clamp(int(room / std::max(1.f, cell_.x + spacing_.x)), 1, std::max(1, count));
}
// Without set columns the width asked for is that of a single row, even of one cell when empty. It
// is no minimum, so the grid may become narrower and wrap. Rows round up: 7 children in 3 columns
// make (7 + 2) / 3 = 3.
void GridLayoutGroup::Measure(Axis axis, LayoutSize& size) const {
    int count = int(Parts().size()), i = int(axis);
    int wide = columns_ > 0 ? columns_ : std::max(1, count);
    int lines = axis == Axis::Horizontal ? wide : 0;
    if (axis == Axis::Vertical) {
        int columns = ColumnsFor(GetRect().Width(), count);
        lines = (count + columns - 1) / columns;
    }
    float asked = PaddingAlong(axis) + (lines ? float(lines) * (cell_[i] + spacing_[i]) - spacing_[i] : 0);
    size.preferred = std::max(size.preferred, asked);
    if (axis == Axis::Vertical || columns_ > 0) size.min = std::max(size.min, asked);
}
void GridLayoutGroup::Place(Axis axis) {
    if (axis == Axis::Horizontal) return;  // rows need the final width
    auto parts = Parts();
    int columns = ColumnsFor(GetRect().Width(), int(parts.size()));
    int rows = (int(parts.size()) + columns - 1) / columns;
    Vec2 used = Vec2(float(columns), float(rows)) * (cell_ + spacing_) - spacing_;
    Vec2 room = GetRect().Size() - Vec2(PaddingAlong(Axis::Horizontal), PaddingAlong(Axis::Vertical));
    Vec2 start = Vec2(padding_.x, padding_.w) + (room - used) * AlignShare(align_);
    // With 3 columns, k = 4 stands in column 1 of row 1. A last row that is not full begins at the
    // same left edge as the others.
    for (int k = 0; k < int(parts.size()); ++k) {
        Put(*parts[size_t(k)], Axis::Horizontal, start.x + float(k % columns) * (cell_.x + spacing_.x), cell_.x);
        Put(*parts[size_t(k)], Axis::Vertical, start.y + float(k / columns) * (cell_.y + spacing_.y), cell_.y);
    }
}

// Puts each child into the first row with room for it. With width 100, spacing 10 and children 60,
// 50 and 30, the 50 opens a second row and the 30 goes back to the first at 70. `used` gets the
// widest row and the height of all rows, without padding.
std::vector<PackingLayoutGroup::Spot> PackingLayoutGroup::Pack(float width, Vec2& used) const {
    std::vector<Spot> spots;
    for (RectTransform* child : Parts()) {
        spots.push_back({child, {}, {Layout::PreferredWidth(*child), Layout::PreferredHeight(*child)}});
    }
    if (biggerFirst_) {
        // Bigger means wider; equal widths keep their order in the tree.
        std::stable_sort(spots.begin(), spots.end(), [](const Spot& a, const Spot& b) { return a.size.x > b.size.x; });
    }
    struct Row {
        float width = 0, height = 0;
        std::vector<size_t> spots;
    };
    std::vector<Row> rows;
    for (size_t i = 0; i < spots.size(); ++i) {
        auto fits = [&](const Row& row) { return row.width + spacing_.x + spots[i].size.x <= width + 0.01f; };
        auto row = std::find_if(rows.begin(), rows.end(), fits);
        // Beginning at minus one gap puts the first child at 0. A child wider than the group also
        // lands here and gets a row although it does not fit.
        if (row == rows.end()) row = rows.insert(row, Row{-spacing_.x, 0, {}});
        spots[i].at.x = row->width + spacing_.x;
        row->width = spots[i].at.x + spots[i].size.x;
        row->height = std::max(row->height, spots[i].size.y);
        row->spots.push_back(i);
    }
    used = {0, rows.empty() ? 0 : -spacing_.y};
    for (Row& row : rows) {
        for (size_t i : row.spots) {
            // Each row is aligned by itself; one that is too wide stays at the left. `used` does
            // not contain this shift, so Measure can pass a huge width.
            spots[i].at.x += std::max(0.f, width - row.width) * AlignShare(align_).x;
            spots[i].at.y = used.y + spacing_.y;
        }
        used = {std::max(used.x, row.width), used.y + spacing_.y + row.height};
    }
    return spots;
}
void PackingLayoutGroup::Measure(Axis axis, LayoutSize& size) const {
    Vec2 used;
    // The huge width gives the length of a single row; the height follows from the rows at the
    // current width.
    Pack(axis == Axis::Horizontal ? 1e9f : GetRect().Width() - PaddingAlong(Axis::Horizontal), used);
    size.preferred = std::max(size.preferred, used[int(axis)] + PaddingAlong(axis));
    if (axis == Axis::Vertical) size.min = std::max(size.min, size.preferred);
}
// Packs anew for each axis. Rows depend on widths alone, so heights that change after the
// horizontal pass are still picked up in the vertical one.
void PackingLayoutGroup::Place(Axis axis) {
    Vec2 used;
    for (const Spot& spot : Pack(GetRect().Width() - PaddingAlong(Axis::Horizontal), used)) {
        if (axis == Axis::Horizontal) {
            Put(*spot.child, axis, padding_.x + spot.at.x, spot.size.x);
        } else {
            Put(*spot.child, axis, padding_.w + spot.at.y, spot.size.y);
        }
    }
}

// The measure includes a group on the same rectangle, so a row with a fitter grows with its
// children. Arrange calls this before that group places them.
void ContentSizeFitter::Fit(Axis axis) {
    FitMode mode = modes_[int(axis)];
    if (mode == FitMode::Unconstrained) return;
    LayoutSize size = Layout::Measure(GetRect(), axis);
    GetRect().SetSizeWithAnchors(axis, mode == FitMode::Minimum ? size.min : size.preferred);
}

void AspectRatioFitter::Fit(Axis axis) {
    RectTransform& rect = GetRect();
    RectTransform* parent = rect.ParentRect();
    if (mode_ == AspectMode::WidthControlsHeight && axis == Axis::Vertical) {
        rect.SetSizeWithAnchors(axis, rect.Width() / ratio_);
    } else if (mode_ == AspectMode::HeightControlsWidth && axis == Axis::Horizontal) {
        rect.SetSizeWithAnchors(axis, rect.Height() * ratio_);
    } else if (mode_ >= AspectMode::FitInParent && parent) {
        Vec2 room = parent->Size();
        // Fitting takes the side that limits, enveloping the other one. Ratio 2 in a parent of 300
        // x 200: the full width needs a height of 150, which fits, so fitting gives 300 x 150 and
        // enveloping 400 x 200.
        bool byWidth = (room.x / ratio_ <= room.y) == (mode_ == AspectMode::FitInParent);
        Vec2 size = byWidth ? Vec2(room.x, room.x / ratio_) : Vec2(room.y * ratio_, room.y);
        rect.SetSizeWithAnchors(axis, size[int(axis)]);
    }
}

}  // namespace engine
