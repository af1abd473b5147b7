// Counts how many requirements of a contest or a career a look meets. It does so beside the game, so that taps and her
// movements stay smooth; when the look changes meanwhile, only the newest count is told.
#pragma once

#include "data/DataServices.h"
#include "data/Product.h"
#include "engine/run/Task.h"
#include "services/AppDataService.h"

class RequirementCounter {
public:
    using Look = DB::List<DB::Product>;

    // `isMet` decides on one requirement, on another thread and on a copy of it; how many products matched comes back
    // to the original. `counted` gets the number met, on the main thread, later than this call.
    template <class Requirement>
    void Count(const std::vector<std::shared_ptr<Requirement>>& requirements, const Look& look,
               std::function<bool(Requirement&, const Look&)> isMet, std::function<void(int met)> counted) {
        std::vector<int> worn;
        for (auto& product : look) worn.push_back(product->ProductId);
        std::vector<Requirement> copies;
        for (auto& requirement : requirements) copies.push_back(*requirement);
        auto work = [copies, worn, isMet, catalogue = Kovrel::KVS::Ask::Catalogue()]() mutable {
            Counts counts;
            const Look own = catalogue->GetProductsByProductId(worn);
            for (Requirement& requirement : copies) {
                counts.met += isMet(requirement, own) ? 1 : 0;
                counts.matches.push_back(requirement.FullfillCount);
            }
            return counts;
        };
        engine::Run(work).ThenOnMain([requirements, counted, newest = newest_, number = ++*newest_](auto& task) {
            const Counts& counts = task.Result();
            if (*newest != number) return;
            for (size_t i = 0; i < requirements.size(); ++i) requirements[i]->FullfillCount = counts.matches[i];
            counted(counts.met);
        });
    }
    // Whatever is still being counted isn't told any more.
    void Forget() { ++*newest_; }

private:
    struct Counts {
        int met = 0;
        std::vector<int> matches;  // for each requirement
    };
    std::shared_ptr<int> newest_ = std::make_shared<int>(0);
};
