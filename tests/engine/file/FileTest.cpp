/*
 * Checks the readers and writers of JSON, CSV and XML and the file functions beneath them. Texts
 * are parsed and then written back or compared member by member, while faulty ones must fail with
 * a message that gives file and line. Two small described records show how members map to keys and
 * columns. The last tests deal with paths, with replacing files whole, and with a writer process
 * killed at work.
 */
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Errors.h"
#include "engine/file/Csv.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/file/Xml.h"
#include "support/FullDisk.h"
#include "support/Testing.h"

using namespace engine;

namespace {

// What the call throws, "" when it throws nothing.
template <class F>
std::string FailureOf(F&& call) {
    // Only standard exceptions are caught; anything else ends the test as a failure.
    try {
        call();
    } catch (const std::exception& e) {
        return e.what();
    }
    return "";
}

struct Entry {
    DESCRIBED(Entry)
    int ContestId = 0;
    std::string Rank = "none";
    std::optional<std::string> Currency;
    float Score = 0.1f;
    bool Rewarded = false;
    std::vector<std::string> Worn;
    int Local = 7;
};
void Entry::Describe(TypeBuilder<Entry>& type) {
    // In JSON this member goes by "contest_id" alone, and Local below is neither read nor written.
    // The tests check both.
    type.Field<&Entry::ContestId>("ContestId", {.jsonName = "contest_id"});
    FIELDS(Rank, Currency, Score, Rewarded, Worn);
    type.Field<&Entry::Local>("Local", {.leftOut = true});
}

struct Row {
    DESCRIBED(Row)
    std::optional<std::string> Import, Name_zh_TW, Data;
    int Id = 0;
};
void Row::Describe(TypeBuilder<Row>& type) {
    FIELDS(Import, Data, Id);
    // A C++ name can't hold hyphens, so the name of the column is given separately. CSV uses the
    // jsonName too.
    type.Field<&Row::Name_zh_TW>("Name_zh_TW", {.jsonName = "Name-zh-TW"});
}

}  // namespace

TEST(Json, KeepsOrderKindsAndText) {
    const char* text =
        R"({"z":1,"a":[3.0,-5,1e3,true,null,"\u00e9\ud83d\ude00\n\"\\"],"big":9223372036854775807,"m":{}})";
    Value value = ParseJson(text);
    // Whole numbers and fractions stay different kinds: 3.0 is written back as 3.0, not 3, and 1e3
    // as 1000.0. The largest 64-bit integer has to survive exactly, which a double couldn't do.
    EXPECT_TRUE(value.Map()->At("z").Int());
    EXPECT_TRUE((*value.Map()->At("a").List())[0].Float());
    EXPECT_EQ(WriteJson(value),
              "{\"z\":1,\"a\":[3.0,-5,1000.0,true,null,\"é😀\\n\\\"\\\\\"],\"big\":9223372036854775807,\"m\":{}}");
    EXPECT_EQ(WriteJson(ValueMap{{"a", ValueList{1, 0.5f}}, {"b", ValueMap()}}, JsonStyle::Indented),
              "{\n  \"a\": [\n    1,\n    0.5\n  ],\n  \"b\": {}\n}");
    // A byte that is no UTF-8 is written as the replacement character U+FFFD, and a control
    // character as an escape, so the output is valid JSON whatever the string holds.
    EXPECT_EQ(WriteJson(ValueList{0.1f, 0.1, 123456792.0, 1e300, "\xff\x01"}),
              "[0.1,0.1,123456792.0,1e+300,\"\xEF\xBF\xBD\\u0001\"]");
    // A text comes out bare, without quotes; any other value as compact JSON.
    EXPECT_EQ(JsonAsText(*ParseJson("[\"success\"]").List()->begin()) + JsonAsText(ParseJson("[1, {\"a\":2.5}]")),
              "success[1,{\"a\":2.5}]");
}

// Replies of other players' games: a name cut inside a letter doesn't spoil the rest.
TEST(Json, HalfLettersAndTinyNumbersAreNoFaults) {
    // Half of a surrogate pair becomes U+FFFD and what follows is kept, as the "A" shows. Numbers
    // too small for a double become 0.0 without a sign, whereas the too large 1e999 is refused
    // further down.
    EXPECT_EQ(WriteJson(ParseJson(R"(["Lena \ud83d","\ud83d\u0041","\ude00!",1e-999,-0.1e-400,1234567.125])")),
              "[\"Lena \uFFFD\",\"\uFFFDA\",\"\uFFFD!\",0.0,0.0,1234567.125]");
    // The stray byte and the two bytes of an unfinished letter are replaced one by one, which
    // makes three.
    EXPECT_EQ(*ParseJson("\"a\xff\xE4\xBAz\"").Text(), "a\uFFFD\uFFFD\uFFFDz");
}

TEST(Json, RecordsAreReadLeniently) {
    // Numbers and texts convert into each other, 1 counts as true, and the case of keys is
    // ignored. "ContestId" is not the key of that member, so its 5 is passed over just like the
    // unknown "new".
    auto entry = FromJson<Entry>(
        R"({"contest_id":"12","ContestId":5,"RANK":3,"score":"2.5","rewarded":1,"worn":[7,"8"],"local":1,"new":{}})");
    ASSERT_TRUE(entry);
    EXPECT_EQ(ToJson(*entry),
              R"({"contest_id":12,"Rank":"3","Currency":null,"Score":2.5,"Rewarded":true,"Worn":["7","8"]})");
    EXPECT_EQ(entry->Local, 7);
    // An empty text is a value and differs from an absent one; null for a plain string is no
    // error.
    EXPECT_EQ(FromJson<Entry>(R"({"Currency":"","Rank":null})")->Currency, "");
    EXPECT_EQ(FromJson<std::vector<Entry>>("[{},{}]")->size(), 2u);
    // Blank text, null or a value of the wrong kind gives no record instead of an exception.
    for (auto none : {"", " \n", "null", "[]", "5"}) EXPECT_FALSE(FromJson<Entry>(none)) << none;
}

TEST(Json, BadTextsAreRefused) {
    for (std::string bad : {"{\"a\":1", "[1,]", "{a:1}", "1 2", "[1e999]", "{\"a\" 1}", "[01]", "[1.]", "[-]", "tru",
                            "[\"\\x\"]", "[\"\\u12\"]", "\"a\nb\"", "\"a", "\"\xC3", "{\"a\":1,}", "]"}) {
        EXPECT_NE(FailureOf([&] { ParseJson(bad); }), "") << bad;
    }
    // Both counts start at 1: the x is the sixth character of the second line.
    EXPECT_NE(FailureOf([] { ParseJson("{\n\"a\": x}"); }).find("line 2, column 6"), std::string::npos);
    TestFolder folder;
    std::string path = folder.File("settings.json");
    Files::Write(path, "{\n\"a\": x}");
    EXPECT_EQ(FailureOf([&] { ReadJsonFile(path); }).substr(0, path.size() + 4), path + ":2: ");
    // A parser that goes one call deeper for each bracket would exhaust its stack here, so depth
    // has to be limited. A hundred levels must still pass.
    EXPECT_FALSE(TryParseJson(std::string(1'000'000, '[')));
    EXPECT_TRUE(TryParseJson(std::string(100, '[') + std::string(100, ']')));
}

TEST(Csv, MatchesColumnsAndTellsAbsentFromEmpty) {
    TestFolder folder;
    std::string path = folder.File("Product.csv");
    // Covers a byte order mark, a column without a member, doubled quotes and a line break inside
    // a cell, an empty line to skip, surplus cells, and a last row that is short and has no line
    // end.
    Files::Write(path,
                 "\xEF\xBB\xBFImport,Note,Name-zh-TW,Id,Data\r\n"
                 "Y,x,洋裝,12,\"[\"\"a\"\",\n\"\"b\"\"]\"\r\n\r\n"
                 "N,x,\"\", ,  ,more,fields\n"
                 "Y");
    auto rows = ReadCsv<Row>(path);
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[0].Name_zh_TW, "洋裝");
    EXPECT_EQ(rows[0].Data, "[\"a\",\n\"b\"]");
    EXPECT_EQ(rows[0].Id, 12);
    // A quoted empty cell is an empty text, while the blank unquoted Data cell beside it is
    // absent. A blank number stays 0.
    EXPECT_EQ(rows[1].Name_zh_TW, "");
    EXPECT_EQ(rows[1].Data, std::nullopt);
    EXPECT_EQ(rows[1].Id, 0);
    EXPECT_EQ(rows[2].Import, "Y");

    Files::Write(path, "Import,Id\nY,1,surplus\n");
    EXPECT_EQ(ReadCsv<Row>(path)[0].Data, std::nullopt);
    Files::Write(path, "Import,Id\nY,\"1\"\n\"two\nlines\",2\nY,many\n");
    EXPECT_EQ(FailureOf([&] { ReadCsv<Row>(path); }), path + ":5: column \"Id\" can't take \"many\"");
    Files::Write(path, "Import,Id\nY,\"1\n");
    // The line named is the one where the open cell starts, not the end of the file.
    EXPECT_EQ(FailureOf([&] { ReadCsv<Row>(path); }), path + ":2: a quoted cell has no end");
    EXPECT_THROW(ReadCsv<Row>(folder.File("none.csv")), IoError);
}

static std::string Utf16(std::u16string_view text, bool little) {
    std::string bytes;
    for (char16_t c : text) {
        // The order of the two bytes is all that differs between the variants. Characters beyond
        // 16 bits are already two units in the input.
        bytes += char(little ? c & 255 : c >> 8);
        bytes += char(little ? c >> 8 : c & 255);
    }
    return bytes;
}

TEST(Csv, SheetsOfOtherProgramsAreReadOrRefusedByName) {
    const std::u16string_view marked = u"\uFEFFImport;Name-zh-TW;Id\r\nY;\u6D0B\U0001F457;12\r\n";
    // The byte order mark tells the two UTF-16 sheets apart. The separator is found from the text
    // or named by a leading "sep=" line, which is not taken for the header.
    for (const std::string& sheet :
         {Utf16(marked, true), Utf16(marked, false), std::string("sep=|\r\nImport|Name-zh-TW|Id\nY|洋👗|12"),
          std::string("Import\tNote\tName-zh-TW\tId\nY\t\t\"洋👗\"\t12\n")}) {
        CsvReader reader(sheet, "Product.csv");
        ASSERT_TRUE(reader.Next());
        EXPECT_EQ(reader.Cell("Name-zh-TW"), "洋👗");
        EXPECT_EQ(reader.Cell("Id"), "12");
    }
    // The constructor itself refuses the text, before a row is asked for, and the message tells
    // the user how to save the sheet.
    EXPECT_EQ(FailureOf([] { CsvReader("Import,Id\nY,\xE9t\xE9\n", "Product.csv"); }),
              "Product.csv:2: the text is no UTF-8; save the sheet as \"CSV UTF-8\"");
}

TEST(Xml, OnlyWellFormedFilesAreRead) {
    const struct {
        std::string_view text;
        bool good;
    } cases[] = {
        {"<?xml version='1.0'?><!-- <a> & --><!DOCTYPE a [<!ENTITY b 'c'>]>\n<a b='>&lt;&#65;' c=\"'\"/>\n<!-- end -->",
         true},
        {"<a><![CDATA[ <& ]]>\t&#xe9;</a>", true},
        {"<a/><b/>", false},
        {"<a/>b", false},
        {"b<a/>", false},
        {"<a b='<'/>", false},
        {"<a b='&c;'/>", false},
        {"<a>b & c</a>", false},
        {"<a b='\x01'/>", false},
        {"<a b='1' b='2'/>", false},
    };
    for (auto& one : cases) {
        EXPECT_EQ(FailureOf([&] { XmlDocument::Parse(std::string(one.text), "a.xml"); }) == "", one.good) << one.text;
    }
}

TEST(Xml, ElementsKnowTheirLines) {
    auto document = XmlDocument::Parse(
        "\xEF\xBB\xBF<?xml version=\"1.0\"?>\n<!DOCTYPE view [<!ENTITY x SYSTEM \"file:///etc/passwd\">]>\n"
        "<view class=\"Home\">\n  <!-- a note -->\n  <node name=\"A &amp; B\"\n   y=\"1\"> some <b/> text &x; "
        "</node>\n</view>",
        "home.xml");
    EXPECT_EQ(document.root.Get("class"), "Home");
    const XmlElement* node = document.root.Child("node");
    ASSERT_TRUE(node);
    EXPECT_EQ(node->line, 5);
    EXPECT_EQ(node->Get("name"), "A & B");
    EXPECT_EQ(node->children[0].line, 6);
    // The declared external entity is not replaced: its reference stays in the text as written,
    // and the file it names does not get in.
    EXPECT_NE(node->text.find("&x;"), std::string::npos);
    EXPECT_EQ(FailureOf([&] { document.Fail(*node, "no such sprite"); }), "home.xml:5: no such sprite");
    // The fault is reported where the wrong end tag stands, not where <b> was opened.
    EXPECT_EQ(FailureOf([] { XmlDocument::Parse("<a>\n<b>\n</a>", "bad.xml"); }).substr(0, 10), "bad.xml:3:");
    EXPECT_NE(FailureOf([] { XmlDocument::Parse("", "empty.xml"); }), "");
    EXPECT_EQ(XmlDocument::Parse(Utf16(u"\uFEFF<a b='\u00e9'/>", true), "a").root.Get("b"), "é");
    std::string deep;
    // Nesting this deep must end in an exception and not in a stack overflow.
    for (int i = 0; i < 100000; ++i) deep += "<a>";
    EXPECT_NE(FailureOf([&] { XmlDocument::Parse(deep, "deep.xml"); }), "");
}

TEST(Files, OutsideNamesStayBelowTheirFolder) {
    // Backslashes separate like slashes, and ".." may go up only as far as the folder.
    // "a/../../save/b" would end inside again but has left on the way, so it is refused, as are
    // names that lead to the folder itself.
    struct {
        std::string_view name;
        std::optional<std::string> expected;
    } cases[] = {{"Images/2x/a.png", "/save/Images/2x/a.png"},
                 {"a//./b\\c.png", "/save/a/b/c.png"},
                 {"a/../b", "/save/b"},
                 {"..", {}},
                 {"a/../../save/b", {}},
                 {"..\\b", {}},
                 {"/etc/passwd", {}},
                 {"\\etc", {}},
                 {"", {}},
                 {".", {}},
                 {"a/..", {}},
                 {std::string_view("a\0b", 3), {}}};
    for (auto& one : cases) EXPECT_EQ(Files::Below("/save", one.name), one.expected) << one.name;
    // An absolute second part replaces the first, so the three results are "/save/a", "/save/a"
    // and "/a".
    EXPECT_EQ(Files::Join("/save/", "a") + Files::Join("/save", "a") + Files::Join("/save", "/a"), "/save/a/save/a/a");
}

TEST(Files, AreReplacedWhole) {
    TestFolder folder;
    std::string path = folder.File("cache/look.bin");
    Files::Write(path, "first");
    {
        // The first writer never commits, so its text must vanish at the end of the block without
        // touching what the second one committed.
        ReplacingFile given(path), other(path);  // two writers at once
        given.Write("half");
        other.Write("whole");
        other.Commit();
    }
    {
        // Writes fail as long as this object lives. The old content must still be there
        // afterwards.
        FullDisk disk;
        EXPECT_THROW(Files::Write(path, "lost"), IoError);
    }
    EXPECT_EQ(Files::ReadText(path), "whole");
    DateTime time(2026, 12, 22, 23, 46, 8, DateTime::Kind::Utc);
    Files::SetWriteTime(path, time);
    Files::Copy(path, folder.File("cache/copy/b.bin"));
    EXPECT_EQ(Files::WriteTime(folder.File("cache/copy/b.bin")), time);
    EXPECT_THROW(Files::Copy(folder.File("none"), path), IoError);
    EXPECT_THROW(Files::Write(path + "/below", "a file is no folder"), IoError);
    // The exact list also shows that neither the abandoned nor the failed write left a file
    // behind.
    EXPECT_EQ(Files::List(folder.Path()), (std::vector<std::string>{"cache/copy/b.bin", "cache/look.bin"}));
    EXPECT_TRUE(Files::Delete(path));
    EXPECT_FALSE(Files::Delete(path));
}

TEST(Files, SurviveAKilledWriter) {
    TestFolder folder;
    std::string path = folder.File("profile.json");
    // Large enough that a kill can strike in the middle of a write.
    Files::Write(path, std::string(300'000, 'a'));
    for (int round = 0; round < 10; ++round) {
        pid_t child = fork();
        if (child == 0) {
            // The loop has no end of its own, so the child writes until it is killed and doesn't
            // run on into the rest of the test.
            for (char c = 'a';; c = c == 'z' ? 'a' : char(c + 1)) Files::Write(path, std::string(300'000, c));
        }
        // Waits from 1 ms up to 16.3 ms in the last round, so that the kill meets different
        // moments of writing.
        usleep(useconds_t(1000 + 1700 * round));
        kill(child, SIGKILL);
        // The child must be gone before the file is read, and waiting also clears its process
        // entry.
        waitpid(child, nullptr, 0);
        std::string content = Files::ReadText(path);
        // One letter throughout and the full length mean that the file is a complete version, old
        // or new, and no mixture.
        EXPECT_EQ(content, std::string(300'000, content[0]));
    }
    Files::Write(path, "after");
    // Whatever the killed writers left in the folder must have been removed by now.
    EXPECT_EQ(Files::List(folder.Path()), std::vector<std::string>{"profile.json"});
}
