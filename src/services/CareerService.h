// Careers: style challenges that the player takes alone. This service knows what a look has to show, how it is scored,
// and which career comes next; the player's progress is kept in the profile.
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "data/Career.h"
#include "data/CareerInfo.h"
#include "data/DataServices.h"

class CareerService : public NotifyPropertyBase {
public:
    using Career = DB::Career;
    using CareerCondition = DB::CareerCondition;
    using CareerHint = DB::CareerHint;
    using CareerRequirement = DB::CareerRequirement;
    using Product = DB::Product;
    template <class T>
    using List = DB::List<T>;

    bool CareerListChanged = false;  // announced when a career changes; screens bind to it

    List<Career> GetCareerList();
    std::shared_ptr<Career> GetCareer(int careerId);      // none without a row
    std::shared_ptr<Career> GetNextCareer(int careerId);  // in the list, which may have gaps
    std::shared_ptr<Career> GetCareerBefore(int careerId);
    // New ones come, others go: what follows a career that was completed is open.
    void OpenNextCareers();
    List<CareerHint> GetCareerHintListByCareerId(int careerId);
    List<CareerCondition> GetCareerConditionListByCareerId(int careerId);
    List<CareerRequirement> GetCareerRequirementListByCareerId(int careerId);

    // Whether what the avatar wears now meets it. Before the end of the tutorial her first clothes don't count.
    bool EvaluateRequirement(CareerRequirement& requirement, bool includedDefault);
    bool IsAssetMeetRequirement(CareerRequirement& req, const List<Product>& assetList);
    // Stores the player's record, with a new score or with what she wears now where that is asked for.
    void UpdateCareerInfo(const Career& career, bool reCalculate, bool includeWearId);
    static bool IsMatchCategory(const CareerCondition& cr, int catId);
    static bool IsMatchFeatureTag(const CareerCondition& cr, const List<DB::FeatureTag>& ftList);
    static bool IsMatchColorTag(const CareerCondition& cr, const List<DB::ColorTag>& colorList);
    static float GetStar(float score);

    std::shared_ptr<CareerInfo> CreateCareerInfo(const Career& career, CareerStatus status, bool notifyUpdate);
    int CompleteCareer(const Career& career);  // returns the stars gained
    void RedoCareer(const Career& career);

private:
    float Score(const Career& career, const CareerInfo& info);
    bool UnlockNextCareer(int careerId, bool notifyUpdate);
};
