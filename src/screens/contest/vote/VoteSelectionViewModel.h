// A voting run: five pairs of looks, one tap each. The next pair is fetched while the result of the last one is shown.
// Who leaves earlier goes on from there the next time. What was promised for the fifth vote is paid even if the player
// has left the screen meanwhile.
#pragma once

#include "data/Contest.h"
#include "data/ContestEntityInfo.h"
#include "data/DataServices.h"
#include "ui/view/BaseViewModel.h"

class VoteSelectionViewModel : public BaseViewModel {
public:
    using Record = std::shared_ptr<VoteRecord>;
    static constexpr int VotesOfRun = 5;

    std::shared_ptr<DB::Contest> Contest;
    Record Vot1RawData_, Vot2RawData_;  // side A and side B
    bool LoadImage = false;             // only announced: show the pair
    int VoteCount = 0, MaxVote = 0;
    bool IsFinalRound = false;
    bool IsLoadingImage = false;
    int LoadImageTimeout = 15, LoadImageTime = 0;  // ticks
    int ImageToload = 0;
    bool IsVoteSelected_ = false;  // from the tap until the next pair
    bool VoteASelected = false;
    bool ShowResult = false;

    const std::string& Vote1ResultString() const { return vote1Result_; }
    const std::string& Vote2ResultString() const { return vote2Result_; }

    void Init(std::shared_ptr<DB::Contest> contest);
    // Votes for that look; without one another pair is fetched.
    void DoVote(Record vr);
    void UpdateVoteData(Record vr1, Record vr2);
    void TryLoadVoteImages();
    void OnReloadBtnClicked();
    void OnPictureShown();  // one of the two
    void CheckLoadImageTimeout();
    void Close() override;
    static bool IsEmptyPath(const std::string& path) { return path.empty() || path == "null"; }

    // What the server says of one look of a pair.
    struct Standing {
        int record = 0, ratio = 0, rank = 0;
    };
    void ShowStandings(const Record& picked, const Record& sideA, const Standing& winner, const Standing& loser);
    // The percents to show for the two; never twice 100.
    static std::pair<int, int> Scores(int baseScore, const Standing& winner, const Standing& loser);

private:
    std::shared_ptr<VoteSelectionViewModel> Shared() {
        return std::static_pointer_cast<VoteSelectionViewModel>(shared_from_this());
    }
    void FetchPair(bool readRound);
    bool IsClosed() const { return closed_ || !View; }  // a game that starts over closes nothing
    void FetchPictures() const;
    void OnVoted(int vote, const Record& picked, const std::string& body);
    void OnVoteLost();
    void EndVoting();
    void Next();
    void FinishRun();
    void PayRewards();
    void OnNoAnswer();
    void AskToTryAgain();
    void CloseScreen();

    std::string vote1Result_, vote2Result_;
    Record votedA_, votedB_;                          // the pair that the last tap was about
    std::vector<std::pair<CurrencyType, int>> paid_;  // for the run, and shown at its end
    int badPairs_ = 0;
    int votes_ = 0;  // sent so far; an answer to an earlier one says nothing
    bool waitsForVote_ = false;
    bool closed_ = false;
};
