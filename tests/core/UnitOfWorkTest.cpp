/*
 * Checks how changes to rows are collected in a UnitOfWork and written together on Commit, and how
 * the static row methods use the current unit or connection. Rows are marked as new, changed or
 * deleted, and the tests compare the table with what those marks should have left. Each test works
 * on its own database in memory.
 */
#include "core/UnitOfWork.h"

#include "support/Testing.h"

using namespace engine;
using namespace Kovrel::Data;

struct Brand : Row<Brand> {
    DESCRIBED(Brand)
    int BrandId = 0;
    std::string Name;
};
void Brand::Describe(TypeBuilder<Brand>& type) {
    type.Table("brand");
    KEY(BrandId);
    // The unique name gives the tests a way to make a commit fail.
    COLUMN(Name, "name", .unique = true);
}

namespace {

struct Unit : testing::Test {
    std::shared_ptr<SQLite::ISQLiteConnection> file = std::make_shared<SQLite::SQLiteConnection>(":memory:");
    UnitOfWork unit;
    void SetUp() override {
        file->CreateTable<Brand>();
        unit.SetConnection(file);
    }
    std::shared_ptr<Brand> Make(int id, const char* name) {
        auto brand = std::make_shared<Brand>();
        brand->BrandId = id;
        brand->Name = name;
        return brand;
    }
    // Joins the names in the order of their ids, each followed by a space, so two rows read as
    // "old new ".
    std::string Stored() {
        std::string all;
        for (auto& brand : file->Query<Brand>("select * from brand order by brand_id")) all += brand->Name + " ";
        return all;
    }
};

TEST_F(Unit, ARowHasOneMark) {
    struct Case {
        const char* marks;  // in their order: New, Updated, Deleted
        const char* refused;
        const char* stored;
    };
    // A new row that is updated stays an insert, and one that is deleted again leaves nothing to
    // write. A refused mark leaves the earlier one in force: "UN" reports the error and still
    // stores "changed ".
    for (const Case& c : {Case{"N", "", "old new "}, Case{"NU", "", "old new "}, Case{"ND", "", "old "},
                          Case{"NN", "attempt to create Brand, already exist", "old new "}, Case{"U", "", "changed "},
                          Case{"UN", "attempt to create Brand, already exist", "changed "}, Case{"UD", "", ""},
                          Case{"DN", "attempt to re-create Brand, already removed", ""},
                          Case{"DU", "attempt to update Brand after deleted", ""},
                          Case{"DD", "attempt to delete Brand after deleted", ""}}) {
        file->Execute("delete from brand");
        file->Insert(*Make(1, "old"));
        // A row to be created gets the free id 2, while the other cases start from a changed copy
        // of the stored row 1.
        auto brand = c.marks[0] == 'N' ? Make(2, "new") : Make(1, "changed");
        std::string refused;
        for (const char* mark = c.marks; *mark; ++mark) {
            try {
                *mark == 'N' ? unit.MarkNew(brand) : *mark == 'U' ? unit.MarkDirty(brand) : unit.MarkDeleted(brand);
            } catch (const InvalidOperationError& e) {
                refused = e.what();
            }
        }
        // Runs after a refused mark too, and leaves the unit without marks for the next case.
        unit.Commit();
        EXPECT_EQ(refused, c.refused) << c.marks;
        EXPECT_EQ(Stored(), c.stored) << c.marks;
    }
}

TEST_F(Unit, AFailedCommitWritesNothingAndForgetsNothing) {
    file->Insert(*Make(1, "one"));
    file->Insert(*Make(2, "two"));
    auto changed = Make(2, "one");  // taken
    unit.MarkNew(Make(3, "three"));
    unit.MarkDirty(changed);
    // The new row "three" has to be undone together with the update that breaks the unique name.
    EXPECT_THROW(unit.Commit(), SQLite::SQLiteException);
    EXPECT_EQ(Stored(), "one two ");
    // The unit holds the row itself, so correcting it is enough; the second Commit writes both
    // rows without new marks.
    changed->Name = "zwei";
    unit.Commit();
    EXPECT_EQ(Stored(), "one zwei three ");
}

TEST_F(Unit, RowsWriteThemselvesThroughWhatIsCurrent) {
    using Rows = IDataAccessObjectExtensionMethods;
    auto one = Make(1, "one");
    EXPECT_FALSE(Rows::Insert(*one));  // no connection
    Rows::SetConnection(file);
    // With a connection but no unit, the row is written at once.
    Rows::Create(one);
    one->Name = "uno";
    {
        auto current = std::make_shared<UnitOfWork>();
        current->SetConnection(file);
        Rows::SetUnitOfWork(current);
        Rows::Save(one);
        // With a unit set, Save only marks the row, so the table still has the old name.
        EXPECT_EQ(Stored(), "one ");
        Rows::Create(Make(2, "due"));  // takes all that waits along
        EXPECT_EQ(Stored(), "uno due ");
    }
    Rows::Remove(one);
    EXPECT_EQ(Stored(), "due ");
    std::string heard;
    // The callback gets the name of the member, "Name", and not that of its column, "name".
    Rows::RaisePropertyChanged(one, &Brand::Name, [&](auto& row, auto& name) { heard += row == one ? name : "?"; });
    EXPECT_EQ(heard, "Name");
}

}  // namespace
