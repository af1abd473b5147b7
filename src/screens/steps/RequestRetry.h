// The patience of screens that wait for the contest server with a loading icon. After twelve ticks without an answer
// the request is sent again; the sixth time the player is asked.
#pragma once

#include <functional>

class BaseViewModel;

struct RetryAnswers {
    std::function<void()> TryAgain, Cancel;  // without an action the popup only closes
};

// For OnViewShowing. `tries` is a member of the screen and counts from 0 again.
void RetryRequests(BaseViewModel& screen, int& tries, std::function<void()> request, RetryAnswers answers);
