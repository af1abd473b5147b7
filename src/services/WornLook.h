// What the avatar wears at this moment, for whoever judges her look: the checks of contests and careers. Before she
// first steps on her stage, it is what the profile remembers.
#pragma once

#include "data/DataServices.h"

struct WornLook {
    using List = Kovrel::KVS::DB::List<Kovrel::KVS::DB::Product>;

    // With her pose and her expression. Without `includedDefault` what every player begins with doesn't count.
    static List Products(bool includedDefault);
    static std::vector<int> Ids(bool onlyOwned);
    // The outfit that every player begins with.
    static std::vector<int> DefaultIds();
    static std::vector<int> PresetIds();  // and what else they own
};
