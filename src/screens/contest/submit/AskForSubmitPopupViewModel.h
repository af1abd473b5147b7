// Sends a look in: to the contest server for a contest, to the career's own judge for a career. The dress-up screen
// opens it with the snapshot that it has just taken.
#pragma once

#include "data/Career.h"
#include "data/Contest.h"
#include "data/DataServices.h"
#include "engine/gpu/Texture.h"
#include "ui/view/BaseViewModel.h"

class AskForSubmitPopupViewModel : public BaseViewModel {
public:
    using Snapshot = std::shared_ptr<engine::Texture2D>;

    // On No it stays with whoever took it; the thanks popup takes it over.
    Snapshot Tex;
    std::shared_ptr<DB::Contest> Contest;  // one of the two
    std::shared_ptr<DB::Career> Career;
    engine::Action<> DoneSubmit;  // the look was sent in
    engine::Action<> CancelSumit;
    int retry = 0;

    void Init(std::shared_ptr<DB::Contest> contest, Snapshot tex);
    void Init(std::shared_ptr<DB::Career> career, Snapshot tex);
    void OnViewShowing() override;
    void Close() override;

    void OnYesBtnClicked();
    void OnNoBtnClicked();
    void SubmitContest();
    void SubmitCareer();
    // What everybody gets for a first submission, as the makers have set it.
    static void GetParticipantReward();
    // The same for one that the game learns of later.
    static void TakePartLater();

private:
    void ContestSubmitted(const std::shared_ptr<ContestEntityInfo>& entry);
    void OnRefused();
    void RemoveEarlierResult();
    void SaveCareerPicture();
    void Finish(bool first);
    bool submitted_ = false;    // a second tap sends nothing more
    bool thanksTells_ = false;  // OnClosed comes after the thanks popup
};
