// The result of a contest or a career: score, rank and prizes. It keeps the player's statistics and pays the prizes
// once, however often the message is opened.
#pragma once

#include "data/DataServices.h"
#include "data/ProfileRecords.h"
#include "screens/contest/result/ContestResultElementView.h"

class DressupElementViewModel;
struct ContestPrizes;

class ContestResultViewModel : public BaseViewModel {
public:
    std::shared_ptr<::ContestEntityInfo> ContestEntityInfo;  // none for a career
    std::shared_ptr<DB::Contest> Contest;
    std::shared_ptr<DB::Career> Career;
    std::string ImagePath;
    std::shared_ptr<InBoxObject> InBoxObject_;  // the message that opened the screen
    std::string Rank, Title;
    int ScorePercent = 0;
    std::vector<std::shared_ptr<ContestResultElementViewModel>> CRVM;  // the prizes
    bool AdWatched = false;
    std::vector<std::shared_ptr<DressupElementViewModel>> ProductVMList;  // what she wore
    bool DisableProductToggle = false;                                    // the catalogue lacks a worn product
    float CareerCoinMultiplier = 1, CareerGemMultiplier = 1, CareerTicketMultiplier = 1;
    float ContestCoinMultiplier = 1, ContestGemMultiplier = 1, ContestTicketMultiplier = 1;

    int MaxProductsCount() const { return maxProductsCount_; }
    bool IsRewarded() const;
    bool CanPlayAnimation() const;

    void Init(std::shared_ptr<InBoxObject> inBoxObject);
    void OnCollectBtnClicked();
    void OnCloseBtnClicked();
    void OnMainToggled(int /*tag*/, bool /*isOn*/) {}

private:
    void InitContest();
    void InitCareer();
    int RankOfEntry() const;
    ContestPrizes Prizes() const;
    std::vector<std::pair<CurrencyType, int>> CareerPayments() const;
    std::shared_ptr<DB::Product> CareerProduct() const;
    void KeepStatistics();
    void CountAverage();
    void AddMoneyRow(CurrencyType currency, int amount, const std::string& score, bool isMet);
    void AddProductRow(const std::shared_ptr<DB::Product>& product, const std::string& score, bool isMet);
    void ShowPiece(DressupElementViewModel& cell);  // of her look: what it is, and what it costs
    void ShowWorn(const std::vector<int>& ids, const DB::List<DB::Product>& products);
    void CollectContest();
    void CollectCareer();

    int maxProductsCount_ = 0;
};
