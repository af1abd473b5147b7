// What the avatar wears at this moment, for whoever judges her look: the checks of contests and careers. Before she
// first steps on her stage, it is what the profile remembers.
#pragma once

#include "data/DataServices.h"

// What she wears at one moment, for work on other threads.
struct WornOutfit {
    using ProductPtr = std::shared_ptr<DB::Product>;
    std::vector<ProductPtr> Products, DefaultItems;
    ProductPtr Pose, Expression;
};

struct WornLook {
    using List = DB::List<DB::Product>;

    // With her pose and her expression. Without `includedDefault` what every player begins with doesn't count.
    static List Products(bool includedDefault);
    static std::vector<int> Ids(bool onlyOwned);
    static std::vector<int> AllIds();  // as she stands there: with her pose and her expression
    // The outfit that every player begins with.
    static std::vector<int> DefaultIds();
    static std::vector<int> PresetIds();  // and what else they own

    // The avatar tells after each change what she wears now, or none when she is gone. From any thread.
    static void Publish(std::shared_ptr<const WornOutfit> outfit);
    static std::shared_ptr<const WornOutfit> Outfit();
};
