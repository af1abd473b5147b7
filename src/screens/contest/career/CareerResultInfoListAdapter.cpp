/*
 * Appends the requested number of blank rows to the list after half a second.
 */
#include "screens/contest/career/CareerResultInfoListAdapter.h"

#include "engine/run/Routine.h"
#include "game/GameManager.h"

void CareerResultInfoListAdapter::RetrieveDataAndUpdate(int count) {
    GameManager::Instance->Delay(0.5f, engine::WhileAlive(this, [this, count] {
                                     // A negative count would become a huge size_t, so it is
                                     // raised to 0 first.
                                     Data.Append(std::vector<MyListItemModel>(size_t(std::max(count, 0))));
                                 }));
}
