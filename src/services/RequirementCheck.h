// Whether a look shows what a contest or a career asks for. Both ask with the same pairs of ids: a product counts when
// it has either of them, and a pair without an id asks nothing.
#pragma once

#include <algorithm>

#include "data/DataServices.h"
#include "data/Ids.h"
#include "data/Product.h"

class RequirementCheck {
public:
    using Product = DB::Product;

    // Keeps the number of products that count in the requirement. A `quantity` of -1 asks for none of them.
    template <class Requirement>
    static bool IsMet(Requirement& requirement, const DB::List<Product>& look, bool needUnique = false) {
        std::vector<int> counted;
        for (auto& product : look) {
            bool again = std::find(counted.begin(), counted.end(), product->ProductId) != counted.end();
            if (!(needUnique && again) && Counts(requirement, *product)) counted.push_back(product->ProductId);
        }
        int count = requirement.FullfillCount = int(counted.size());
        return requirement.Quantity >= 1 ? count >= requirement.Quantity : requirement.Quantity == -1 && count == 0;
    }

    // Whether one product alone does.
    template <class Requirement>
    static bool Counts(const Requirement& r, const Product& p) {
        return (!(r.isaward > 0) || p.IsUsageContestAward()) && Either(r.CatSubId, r.CatSubOrId, p.CategoryId) &&
               Either(r.MetaId, r.MetaOrId, p.MetaCategoryId) && Either(r.ProductId, r.ProductOrId, p.ProductId) &&
               Either(r.BrandId, r.BrandOrId, p.BrandId) && AnyTag(r.ColorId, r.ColorOrId, p.ColorTags) &&
               AnyTag(r.FeatureId, r.FeatureOrId, p.FeatureTags);
    }

private:
    static bool Either(int id, int orId, int own) {
        return (id < 1 && orId < 1) || (id > 0 && own == id) || (orId > 0 && own == orId);
    }
    static bool AnyTag(int id, int orId, std::string_view tags) {
        if (id < 1 && orId < 1) return true;
        auto own = ParseMarks(tags);
        return std::any_of(own.begin(), own.end(), [&](int tag) { return Either(id, orId, tag); });
    }
};
