// What a criterion of a product search is about. Cells and headers of the dress-up screen also carry one, to tell a
// category from a brand.
#pragma once

enum class FilterTag {
    None = 0,
    SpecificItem = 1,
    NotSpecificItem = 2,
    MetaCategory = 3,
    Category = 4,
    Brand = 5,
    Color = 6,
    Feature = 7,
    Owned = 8,
    NotOwned = 9,
    Bookmarked = 10,
    NotBookmarked = 11,
    Level = 12,
    Deal = 13,
    IgnoreLevel = 14
};

struct FilterTerm {
    FilterTag Tag = FilterTag::None;
    int Id = 0;
};
