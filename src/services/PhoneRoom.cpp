#include "services/PhoneRoom.h"

#include "core/ProjectPath.h"
#include "data/FirstWords.h"
#include "engine/file/Files.h"
#include "services/GameScreens.h"

bool PhoneRoom::IsFull() {
    return !engine::Files::HasRoom(ProjectPath::PersistentDataPath(), 4 << 20);
}
void PhoneRoom::Tell(std::function<void()> onClosed) {
    auto close = [onClosed] { GameScreens::Call(onClosed); };
    GameScreens::Call(GameScreens::Get().OpenPopup, FirstWords("No Room Left"),
                      FirstWords("The storage of this phone is full.\n Please make some room and try again."),
                      GameScreens::Button{FirstWords("Okay"), close});
}
