/*
 * Sends a request again while a screen waits in vain, and asks the player after too many tries.
 * The count lives in the screen, so it lasts from one time-out to the next.
 */
#include "screens/steps/RequestRetry.h"

#include "data/LocalizationService.h"
#include "game/GameManager.h"
#include "screens/steps/CataloguePopup.h"
#include "services/ServiceManager.h"

static constexpr int AnswerWithin = 12;  // ticks
static constexpr int TriesBeforeAsking = 6;

void RetryRequests(BaseViewModel& screen, int& tries, std::function<void()> request, RetryAnswers answers) {
    tries = 0;
    screen.SetLoadingTimeOut(
        AnswerWithin, WhileAlive(&screen, [&screen, &tries, request, answers] {
            screen.CloseLoadingIcon();
            if (GameManager::Instance) GameManager::Instance->ShowUnstableNetworkIcon();
            // Time-outs one to five send the request again. The sixth falls through and sets the
            // count back to 0, so a new round has all its tries.
            if (++tries < TriesBeforeAsking) return request();
            tries = 0;
            // The screen may go while the popup is open, so an answer runs only while the screen
            // and its view are there.
            auto answer = [&screen](const std::function<void()>& action) {
                return WhileAlive(&screen, [&screen, action] {
                    if (action && screen.View) action();
                });
            };
            std::string cancel = ServiceManager::Instance()->LocalizationService->GlobalNamingText.Cancel();
            OpenCataloguePopup(
                PopupTag::PopupNetworkError, answer(answers.TryAgain),
                PopupButtonInfo{cancel, [no = answer(answers.Cancel)](PopupViewModel&) mutable { no(); }});
        }));
}
