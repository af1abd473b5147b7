// A player who knows the game gets another catalogue, and then another phone.

#include "character/CharacterManager.h"
#include "core/database/SQLite.h"
#include "data/Career.h"
#include "play/KnownPlayer.h"
#include "services/WornLook.h"

using namespace engine;

namespace {

// Ids of the rows that the edits aim at. LastCareer is also how far she is when the test begins.
constexpr int Dress = 9, LastCareer = 5, Deal = 1;

// Change builds a catalogue on the host, ComeBack lets the game meet it, and Screens puts what she
// then sees into one string. The same string has to come out again on an empty phone, so whatever
// Screens reads must not depend on what only the old phone knew.
struct NewContent : KnownPlayer {
    // Each call starts from the untouched copies under original, so the edits of one case never
    // pile up on those of another. Both databases get the same edit.
    void Change(const std::function<void(SQLite::SQLiteConnection&, const std::string& table, int id)>& change) {
        for (const std::string name : {"appdb/1/app.db", "appdb/1/en/language.db"}) {
            const std::string changed = folder.File("changed/" + name);
            Files::Write(changed, Files::ReadText(folder.File("original/" + name)));
            {
                // The inner block ends the connection before the write time is set, since a later
                // write to the file would replace that time.
                SQLite::SQLiteConnection rows(changed);
                change(rows, "product", Dress);
                change(rows, "career", LastCareer);
                change(rows, "deal", Deal);
            }
            // The counter grows with each file: one hour and two hours ahead in the first call,
            // three and four in the second. A later catalogue is thus always newer than the one
            // before.
            Files::SetWriteTime(changed, DateTime::UtcNow().AddHours(++version_));
        }
    }
    static std::string Texts(const std::string& screen) {
        std::string texts = screen + ":";
        for (auto* view : ScriptPlayer::FindAll(screen)) {
            view->Walk([&](SceneObject& part) {
                auto* text = part.ActiveSelf() ? part.GetComponent<Text>() : nullptr;
                if (text && !text->GetText().empty()) texts += " " + text->GetText();
                return part.ActiveSelf();
            });
        }
        return texts + "\n";
    }
    std::string Screens() {
        std::string seen = Purse() + "\n";
        Play("tap ProfileToggle\nuntil ProfileView\nwait 3");
        seen += Texts("ProfileView");
        Play("tap EnterChallengeToggle\nwait 3");
        // Without a contest the loop below would add nothing, and two empty lists would pass for
        // equal.
        EXPECT_FALSE(ContestLists::ActiveContestList.empty());
        for (auto* contest : ScriptPlayer::FindAll("ContestElementView/Title")) {
            seen += contest->GetComponent<Text>()->GetText() + "\n";
        }
        Play("tap CareerToggle\nwait 3");
        seen += Texts("CareerElementView");
        CharacterManager::Instance->ShowCharacter(true);
        // The set sorts the names, so the order in which the pieces are worn can't make two
        // strings differ.
        std::set<std::string> worn;
        for (auto& piece : CharacterManager::Instance->GetEquippedItems()) worn.insert(piece->Name);
        for (auto& name : worn) seen += name + ", ";
        CharacterManager::Instance->ShowCharacter(false);
        return seen;
    }
    void TakeAnEmptyPhone(const std::string& name) {
        // What is still waiting to be sent has to leave before the phone is swapped.
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        TakeNewPhone(name);
        ComeBack(2);
    }

private:
    int version_ = 0;
};

}  // namespace

TEST_F(NewContent, LeavesNothingBehind) {
    Know(LastCareer);
    for (auto known : {Stat::FinishedProfileSnapshotTutorial, Stat::FinishedProfileEditNameTutorial}) {
        Player().LogFirstStat(known);
    }
    // Taken before the first Change, which reads from here.
    std::filesystem::create_directories(folder.File("original"));
    std::filesystem::copy(folder.File("player/Files/appdb"), folder.File("original/appdb"),
                          std::filesystem::copy_options::recursive);
    Player().AddToOwnedItem({Dress});
    Player().UpdateEquippedItems({Dress, 3, 7, 8});
    // One starter piece is struck from what she owns, so that Owns can show below that it was
    // given back.
    const int basic = WornLook::DefaultIds().back();
    std::erase(Player().UserData->OwenedProducts, basic);  // it comes with the update
    auto career = ServiceManager::Instance()->CareerService->GetCareer(4);
    SendIn(career);
    ServiceManager::Instance()->CareerService->CompleteCareer(*career);
    const std::string picture = "/Files/" + career->CareerInfo()->ImagePath.value_or("none");
    EXPECT_TRUE(Files::Exists(folder.File(phone + picture)));

    // For the dress, "less" deletes products 9 and 10; for the careers it deletes 5 and 6, which
    // leaves 7 as the open one. "more" adds a copy numbered 900. It drops its temporary table
    // because the next table is edited over the same connection.
    struct {
        const char *name, *statements;  // {0}: table, {1}: id
        bool wearsDress;
        int open;  // the career after those that she has finished
    } const cases[] = {
        {"less", "delete from {0} where {0}_id between {1} and {1} + 1", false, 7},
        {"more",
         "create temp table one as select * from {0} where {0}_id = {1};update one set {0}_id = 900;"
         "insert into {0} select * from one;drop table one",
         true, 6},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        Change([&](auto& rows, const std::string& table, int id) {
            for (auto& statement : Split(one.statements, ";")) {
                rows.Execute(Format(std::string(statement), table, id));
            }
        });
        ComeBack(2);
        EXPECT_EQ(Player().GetCareerInfo(one.open)->Status, CareerStatus::STARTED);
        EXPECT_TRUE(Player().Owns(basic));
        const std::string seen = Screens();
        auto worn = CharacterManager::Instance->GetEquippedItems();
        // The second case expects the dress without putting it on again, so her choice must
        // outlive the catalogue that lacked it.
        EXPECT_EQ(std::ranges::any_of(worn, [](auto& piece) { return piece->ProductId == Dress; }), one.wearsDress);
        EXPECT_GE(worn.size(), 4u) << "starter clothes fill the gap";
        TakeAnEmptyPhone(std::string("phone with ") + one.name);
        EXPECT_EQ(Screens(), seen);
        EXPECT_TRUE(Files::Exists(folder.File(phone + picture)));
    }
}
