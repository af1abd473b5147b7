#include "screens/contest/result/ContestWinnerProfileView.h"

#include "data/MainUIAtlas.h"
#include "data/UserData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void ContestWinnerProfileViewModel::Init(std::shared_ptr<UserData> userData) {
    WinnerUserData = std::move(userData);
    ProfileInfoVMList.clear();
    LoadProfileInfo();
}

void ContestWinnerProfileViewModel::LoadProfileInfo() {
    ProfileInfoVMList.clear();
    auto add = [this](bool known, const char* icon, const std::string& title, const std::string& value) {
        if (!known) return;
        auto row = std::make_shared<ProfileInfoElementViewModel>();
        row->IconName = icon;
        row->Title = title;
        row->Value = value;
        ProfileInfoVMList.push_back(row);
    };
    auto number = [](int value) { return NumberText(int64_t(value)); };
    auto& texts = GlobalNamingText();
    const UserData& winner = *WinnerUserData;
    int fashion = winner.BestFashionChallengeRanking, makeup = winner.BestMakeupChallengeRanking;
    const char *vote = MainUIAtlas::Vote, *challenges = MainUIAtlas::Challenges;
    add(winner.FirstLogInDate != DateTime(), "", texts.VelmoraSince(), winner.FirstLogInDate.Format("dd/MM/yyyy"));
    add(winner.BestChallengeScore != 0, vote, texts.BestRanking(), number(winner.BestChallengeScore));
    add(winner.AvergeChallengeScore != 0, challenges, texts.AverageChallengeScore(),
        Format("{0}%", winner.AvergeChallengeScore));
    add(fashion > 0, vote, texts.BestFashionChallengeRanking(), number(fashion));
    add(makeup > 0, vote, texts.BestMakeupChallengeRanking(), number(makeup));
    add(true, challenges, texts.TopScore(), Format("{0}%", winner.TopScore));
    add(true, MainUIAtlas::CategoryDresses, texts.NumberOfFashionChallenges(), number(winner.FashionLookCount()));
    add(true, challenges, texts.NumberOfMakeupChallenges(), number(winner.JoinedMakeupChallengeCount));
    OnPropertyChanged(MEMBER(*this, ReloadProfileInfoList));
}

void ContestWinnerProfileViewModel::OnBgCloseBtnClicked() {
    UIViewController::Instance()->CloseView(*this);
}

void ContestWinnerProfileView::Describe(TypeBuilder<ContestWinnerProfileView>& type) {
    type.Base<UIView<ContestWinnerProfileViewModel>>();
    FIELDS(BgCloseBtn, ProfileInfoList, PlayerIcon, PlayerDefaultIcon, PlayerName, LevelBar, XP, LevelText);
}

void ContestWinnerProfileView::Init() {
    UIView::Init();
    if (!ImageBind) ImageBind = std::make_shared<RawImageBindAction>();
    OnTap(MEMBER(*this, BgCloseBtn), &Model::OnBgCloseBtnClicked);
}

void ContestWinnerProfileView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    handler.InitListView(*ProfileInfoList, "ProfileInfoElementView", model->ProfileInfoVMList);
    Follow(MEMBER(*model, ReloadProfileInfoList), &ContestWinnerProfileView::UpdateInfo);
    UpdateInfo();
}

void ContestWinnerProfileView::UpdateInfo() {
    auto model = ViewModel();
    Log::Line(Format("ViewModel.ProfileInfoVMList.Count: {0}", model->ProfileInfoVMList.size()));
    handler.SetNewItemList(model->ProfileInfoVMList, false);
    ProfileInfoList->vertical = false;
    RefreshPlayerIcon();
    PlayerName->SetText(model->WinnerUserData->DisplayName.value_or(""));
    ShowLevel();
}

void ContestWinnerProfileView::RefreshPlayerIcon() {
    std::string icon = UserDataService::IconOf(*ViewModel()->WinnerUserData);
    ImageBind->OnRawImageLoaded =
        WhileAlive(this, [this](RawImage& image) { PlayerDefaultIcon->Owner().SetActive(!Live(image.GetTexture())); });
    ImageBind->OnValueChanged(*PlayerIcon, icon);
}

// A level that this catalogue doesn't know yet is told by its number alone.
void ContestWinnerProfileView::ShowLevel() {
    const UserData& winner = *ViewModel()->WinnerUserData;
    auto level = ServiceManager::Instance()->LevelService->GetLevel(winner.UserLevel);
    LevelText->SetText(NumberText(int64_t(level ? level->LevelId : winner.UserLevel)));
    int reached = level ? level->Reached(winner.UserXP) : 0;
    LevelBar->SetMaxValue(level ? float(level->RequireXp) : 1);
    LevelBar->SetValue(float(reached));
    XP->SetText(level ? Format("{0} / {1}", reached, level->RequireXp) : "");
}

void ContestWinnerProfileView::OnDestroyed() {
    if (ImageBind && PlayerIcon) ImageBind->OnUnRegister(*PlayerIcon);
    UIView::OnDestroyed();
}
