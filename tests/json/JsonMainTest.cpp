/*
 * Fixes the JSON dialect of JsonMain for values, collections and registered records, in both
 * directions. The VANTREL_TYPE tables give members their JSON names and decide what is read and
 * written. Written turns a value into text, and Read goes from text to value and back to text, so
 * that most expectations are plain strings. Later tests cover duplicate keys, code names, types
 * that can't be handled, names left out of a member's value, and the first use of a type by
 * several threads.
 */
#include "json/JsonMain.h"

#include <thread>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Guid.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/Register.h"
#include "json/JsonException.h"

namespace vantrel {
namespace {

VANTREL_ENUM(Mood, int32_t, Calm = 0, Busy = 3, Angry = 4)
VANTREL_FLAGS(Layers, int32_t, None = 0, Ground = 1, Air = 2)

class BaseDto : public Object {
    VANTREL_OBJECT(BaseDto)
    int32_t Id = 0;
    String Owner;  // a property
};
class UnitDto : public BaseDto {
    VANTREL_OBJECT(UnitDto)
    String Name;
    List<int32_t> Path = {1, 2};
    // Empty means left out when writing, while 0 is written. So a reader can tell the two apart.
    std::optional<int32_t> Level;
    Ref<UnitDto> Next;
    List<Ref<UnitDto>> Escort;
    Ref<BaseDto> Home;
    Ref<Object> Tag;
    // Registered as HIDDEN, so it isn't written, and a member named Secret in a text doesn't
    // change it.
    String Secret = "secret";

    // Has a setter, so "s" is read as well as written. Double has none: it is written as "d", but
    // a "d" in a text is ignored.
    int32_t Speed() const { return _speed; }
    void SetSpeed(int32_t speed) { _speed = speed; }
    int32_t Double() const { return 2 * _speed; }

private:
    int32_t _speed = 1;
};
class EmptyDto : public Object {
    VANTREL_OBJECT(EmptyDto)
};
// The quoted names are those used in JSON; a member without one, such as Next below, goes by its
// code name. Owner stands before Id here but is written after it, because it is a property.
VANTREL_TYPE(BaseDto, Object, PROPERTY(Owner, "o"), FIELD(Id, "i"))
VANTREL_TYPE(UnitDto, BaseDto,
    COMPUTED(Speed, "s"),
    COMPUTED(Double, "d"),
    FIELD(Name, "n"),
    FIELD(Path, "p"),
    FIELD(Level, "l"),
    FIELD(Next),
    FIELD(Escort, "e"),
    FIELD(Home, "h"),
    FIELD(Tag, "t"),
    HIDDEN(Secret))
VANTREL_TYPE(EmptyDto, Object)

template <class T>
class RequestDto : public Object {
    VANTREL_OBJECT(RequestDto)
    int64_t Time = 0;
    // Depends on T: for a record it takes a reference, for a List it is used as the list itself.
    Held<T> Input{};
};
// One registration serves all arguments, such as RequestDto<BaseDto> and
// RequestDto<List<int32_t>>.
VANTREL_TEMPLATE_TYPE((class T), RequestDto, (T), Object,
    FIELD(Time, "t"),
    FIELD(Input, "o"))

template <class T>
String Written(T value) {
    return JsonMain::ToJsonStr(value);
}
/// Reads a text and writes the result as JSON again. Returns the name of the exception if reading fails.
template <class T>
String Read(const String& json) {
    try {
        // Writing the result again makes it comparable as text, but in the writer's form: true
        // comes back as 1, and -12.9 read as an integer comes back as -12.
        return Written(JsonMain::FromJsonStr<T>(json));
    } catch (const JsonException& e) {
        // The message is kept here because it names the type at fault. For other exceptions the
        // type name is enough to tell the cases apart.
        return "JsonException: " + e.Message();
    } catch (const Exception& e) {
        return e.TypeName();
    }
}
constexpr const char* WrongKind = "System.InvalidCastException";
constexpr const char* WrongForm = "System.FormatException";
constexpr const char* TooLarge = "System.OverflowException";

TEST(JsonMain, WritesEachKindOfValue) {
    EXPECT_EQ(JsonMain::ToJsonStr(nullptr), "null");
    EXPECT_EQ(Written(Ref<UnitDto>()), "null");
    EXPECT_EQ(Written(true), "1");
    EXPECT_EQ(Written(int64_t{INT64_MIN}), "-9223372036854775808");
    EXPECT_EQ(Written(uint64_t{UINT64_MAX}), "18446744073709551615");
    EXPECT_EQ(Written(int8_t{-5}), "-5");
    EXPECT_EQ(Written(u'"'), R"("\"")");
    EXPECT_EQ(Written(u'é'), "\"é\"");
    EXPECT_EQ(Written(Mood::Busy), "3");
    // A TimeSpan is written in ticks, of which a second has 10,000,000. A DateTime is written in
    // milliseconds since 1970.
    EXPECT_EQ(Written(TimeSpan::FromSeconds(1)), "10000000");
    // The 9000 ticks are 0.9 milliseconds and are dropped, which leaves one day: 86,400,000.
    EXPECT_EQ(Written(DateTime(1970, 1, 2, 0, 0, 0, 0, DateTimeKind::Local) + TimeSpan(9000)), "86400000");
    // 15,000 ticks before the epoch are -1.5 milliseconds. The result is -1, so the fraction is
    // cut towards zero, not rounded down.
    EXPECT_EQ(Written(DateTime::UnixEpochTicks ? DateTime(DateTime::UnixEpochTicks - 15'000) : DateTime()), "-1");
    EXPECT_EQ(Written(Guid::Parse("00112233-4455-6677-8899-AABBCCDDEEFF")), "\"00112233-4455-6677-8899-aabbccddeeff\"");
    // Bytes are the exception among lists: they become one base64 string.
    EXPECT_EQ(Written(List<uint8_t>{1, 2, 255, 0}), "\"AQL/AA==\"");
    EXPECT_EQ(Written(List<std::optional<int32_t>>{1, {}, 2}), "[1,null,2]");
    EXPECT_EQ(Written(List<String>{"a", nullptr}), R"(["a",null])");
    // A list made this way is null. An empty one comes from New and is written as [].
    EXPECT_EQ(Written(List<int32_t>()), "null");
    EXPECT_EQ(Written(HashSet<int32_t>{3, 1}), "[3,1]");
    // JSON allows only strings as keys, so numbers and enum values are put in quotes. A null value
    // keeps its key here, whereas a null member of a record is left out.
    EXPECT_EQ(Written(Dictionary<int32_t, String>{{12, "x"}, {2, nullptr}}), R"({"12":"x","2":null})");
    EXPECT_EQ(Written(Dictionary<String, int32_t>{{"a\"", 1}}), R"({"a\"":1})");
    EXPECT_EQ(Written(Dictionary<Mood, int32_t>{{Mood::Busy, 1}}), R"({"3":1})");
    // Seven characters have an escape; all others stay as they are.
    EXPECT_EQ(Written(String(std::string_view("\0\a\b\t\n\v\f\r\"\\/\x01é😀", 18))),
              "\"\\0\\a\\b\\t\\n\\v\\f\\r\\\"\\\\/\x01é😀\"");
}

TEST(JsonMain, WritesRealNumbersShortAndExact) {
    // Fifteen digits are used where they give back the same number, otherwise seventeen: 0.1 stays
    // short, but 0.1 + 0.2 needs 0.30000000000000004. Exponents begin at 1E+15 and below 0.0001.
    // Negative zero loses its sign.
    const std::pair<double, const char*> cases[] = {
        {0, "0"}, {-0.0, "0"}, {0.1, "0.1"}, {-12.25, "-12.25"}, {100, "100"}, {1234567.891, "1234567.891"},
        {0.1 + 0.2, "0.30000000000000004"}, {1e-5, "1E-05"}, {0.0001, "0.0001"}, {0.00012345, "0.00012345"},
        {1e14, "100000000000000"}, {999999999999999, "999999999999999"}, {1e15, "1E+15"}, {1e16, "1E+16"},
        {1.5e300, "1.5E+300"}, {123456789012345678, "1.2345678901234568E+17"}, {1.0 / 3, "0.33333333333333331"},
        {NAN, "NaN"}, {INFINITY, "Infinity"}, {-INFINITY, "-Infinity"}};
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(Written(value), text);
        const auto back = JsonMain::FromJsonStr<double>(text);
        // NaN differs from itself, so it needs the second condition. Zero equals negative zero, so
        // the lost sign passes here.
        EXPECT_TRUE(back == value || (back != back && value != value)) << text;
    }
    // Has to be written with the precision of a float. Widened to double first, it would show as
    // 0.10000000149011612.
    EXPECT_EQ(Written(0.1f), "0.1");
    EXPECT_EQ(Written(16777216.0f), "16777216");
    EXPECT_EQ(JsonMain::FromJsonStr<float>("0.1"), 0.1f);
}

TEST(JsonMain, ReadsEachKindOfValue) {
    // Takes Read<T> as a function pointer, so one list form serves all types. The JSON text is
    // printed when a case fails.
    const auto check = [](String (*read)(const String&),
                          std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (const auto& [json, expected] : cases) EXPECT_EQ(read(json), expected) << json;
    };
    // The common integer types accept any text, and truncate numbers that are too large.
    check(Read<int32_t>, {{"12", "12"},
                          {"-12.9", "-12"},
                          {"1e5", "635"},
                          {"\"7\"", "7"},
                          {"+-5", "-5"},
                          {"-+5", "5"},
                          {"\"12a\"", "169"},
                          {"\"\"", "0"},
                          {"4294967297", "1"},
                          {"\"é\"", "185"},
                          {"\"😀\"", "609874"},
                          {"true", WrongKind},
                          {"null", WrongKind},
                          {"[]", WrongKind},
                          {"", WrongKind},
                          {" \r\n", WrongKind}});
    // These readers add up code minus '0' for each character without checking that it is a digit.
    // The colon counts as 10, so 1:2 gives (1 * 10 + 10) * 10 + 2 = 202. In the same way the e in
    // 1e5 counts as 53 above, which makes 635. A number one above the largest wraps round to the
    // smallest.
    check(Read<int64_t>, {{"9223372036854775808", "-9223372036854775808"}, {"-5", "-5"}, {"1:2", "202"}});
    // The other integer types are strict.
    check(Read<int16_t>,
          {{"12", "12"}, {"\" 12 \"", "12"}, {"12.7", WrongForm}, {"40000", TooLarge}, {"true", WrongKind}});
    // Just outside the range is an error here, not a wrapped number.
    check(Read<uint8_t>, {{"255", "255"}, {"256", TooLarge}});
    check(Read<uint64_t>, {{"18446744073709551615", "18446744073709551615"}, {"-1", WrongForm}});
    // Numbers count as true unless they are zero, in quotes too.
    check(Read<bool>, {{"true", "1"}, {"false", "0"}, {"1", "1"}, {"0", "0"}, {"\"2\"", "1"}, {"null", WrongKind}});
    // Too small a number becomes 0, but too large a one fails. NaN in quotes is refused, although
    // the bare word is read.
    check(Read<double>, {{"2.5e3", "2500"},
                         {"\"1.5\"", "1.5"},
                         {"+1", "1"},
                         {".5", "0.5"},
                         {"5.", "5"},
                         {"1e-999", "0"},
                         {"-0", "0"},
                         {"1e999", TooLarge},
                         {"1x", WrongForm},
                         {"\"nan\"", WrongForm},
                         {"\"\"", WrongForm},
                         {"123456789012345678901234567890", "1.2345678901234568E+29"},
                         {"0.1234567890123456789", "0.12345678901234568"},
                         {"false", WrongKind}});
    check(Read<String>,
          {{"\"a\"", "\"a\""}, {"12ab", "\"12ab\""}, {"null", "null"}, {"true", WrongKind}, {"{}", WrongKind}});
    // Only the first character is kept, so an empty string has nothing to give and fails.
    check(Read<char16_t>, {{"\"ab\"", "\"a\""}, {"5", "\"5\""}, {"\"\"", WrongForm}});
    // Numbers needn't belong to a named value, so 99 passes, but they must fit the underlying
    // int32_t. Names must match in case.
    check(Read<Mood>, {{"3", "3"}, {"\"3\"", "3"}, {"\"Busy\"", "3"}, {"99", "99"}, {"-1", "-1"},
                       {"\"busy\"", "System.ArgumentException"}, {"3.5", "System.ArgumentException"},
                       {"5000000000", TooLarge}, {"null", WrongKind}});
    check(Read<Layers>, {{"\"Air, Ground\"", "3"}});
    // The milliseconds may fit an int64_t and still lie outside the dates that DateTime can hold.
    check(Read<DateTime>, {{"86400000", "86400000"},
                           {"\"-1\"", "-1"},
                           {"9223372036854775807", "System.ArgumentOutOfRangeException"},
                           {"-3000000000000000000", "System.ArgumentOutOfRangeException"}});
    // An empty text counts as null where the type can be null. For a plain number it is an error.
    check(Read<std::optional<DateTime>>, {{"5", "5"}, {"null", "null"}, {"", "null"}});
    check(Read<TimeSpan>, {{"-10000000", "-10000000"}});
    // Braces and base64 lead to the same value. Text of the wrong length is refused.
    check(Read<Guid>, {{"\"{00112233-4455-6677-8899-aabbccddeeff}\"", "\"00112233-4455-6677-8899-aabbccddeeff\""},
                       {"\"MyIRAFVEd2aImaq7zN3u/w==\"", "\"00112233-4455-6677-8899-aabbccddeeff\""},
                       {"\"MyIRAFVEd2aImaq7\"", WrongForm}, {"\"x\"", WrongForm}});
    // An empty string gives an empty list, distinct from null. A JSON array isn't accepted,
    // matching how bytes are written.
    check(Read<List<uint8_t>>, {{"\"AQL/AA==\"", "\"AQL/AA==\""},
                                {"\"\"", "\"\""},
                                {"null", "null"},
                                {"\"A\"", WrongForm},
                                {"[1]", WrongKind}});
    check(Read<List<int32_t>>,
          {{"[1,,2,]", "[1,2]"}, {"[,]", "[]"}, {"[1 2]", "[1,2]"}, {"{}", WrongKind}, {"[null]", WrongKind}});
    // Sets can be written but not read: only null passes.
    check(Read<HashSet<int32_t>>, {{"[1]", WrongKind}, {"null", "null"}});
    check(Read<Dictionary<int32_t, String>>,
          {{R"({"12":"x","y":null})", R"({"12":"x","73":null})"}, {"[]", WrongKind}});
    // A key may be the name or the number of the enum value, and is written as the number.
    check(Read<Dictionary<Mood, int32_t>>, {{R"({"Busy":1,"4":2})", R"({"3":1,"4":2})"}});
    // Escapes in keys are decoded, and the empty string is a valid key.
    check(Read<Dictionary<String, List<int32_t>>>, {{R"({"\u0061":[1],"":null})", R"({"a":[1],"":null})"}});
}

TEST(JsonMain, ARepeatedKeyWarnsAndFails) {
    // The handler below captures a copy of this variable, yet both refer to the same list, so the
    // test sees what the handler adds.
    List<String> warnings = List<String>::New();
    JsonMain::SetWarningOccurred([warnings](String message) mutable { warnings.Add(message); });
    // "1" and "01" are different texts but the same integer, so the second entry is the duplicate.
    // The extra parentheses keep the macro from splitting the type at its comma.
    EXPECT_EQ((Read<Dictionary<int32_t, int32_t>>(R"({"1":1,"01":2})")), "System.ArgumentException");
    // The handler outlives the test unless it is taken away, and would then receive the warnings
    // of others.
    JsonMain::SetWarningOccurred(nullptr);
    ASSERT_EQ(warnings.Count(), 1);
    EXPECT_TRUE(warnings[0].StartsWith("Int32\r\nSystem.ArgumentException: ")) << warnings[0].CStr();
}

TEST(JsonMain, WritesARecordsMembersInOrderWithoutAbsentOnes) {
    auto unit = New<UnitDto>();
    // Clears the default {1, 2}, which would be written otherwise.
    unit->Path = nullptr;
    // Fields come before properties, and members of a class before inherited ones.
    EXPECT_EQ(Written(unit), R"({"i":0,"s":1,"d":2})");
    EXPECT_EQ(Written(New<EmptyDto>()), "{}");
    unit->Name = "";
    // Empty instead of null, so "p" now appears as [].
    unit->Path = List<int32_t>::New();
    unit->Level = 0;
    unit->Owner = "me";
    // A null inside a list keeps its place, since leaving it out would shift the elements behind
    // it.
    unit->Escort = {nullptr, New<UnitDto>()};
    // Declared as Object, which has no registered members. So {} is written, whatever the value
    // really is.
    unit->Tag = New<UnitDto>();
    EXPECT_EQ(Written(unit),
              R"({"n":"","p":[],"l":0,"e":[null,{"p":[1,2],"i":0,"s":1,"d":2}],"t":{},"i":0,"s":1,"d":2,"o":"me"})");
}

TEST(JsonMain, OnlyTheOutermostObjectIsWrittenByItsRunTimeType) {
    auto home = New<UnitDto>();
    auto unit = New<UnitDto>();
    unit->Path = nullptr;
    unit->Home = home;
    // Home is declared as BaseDto, so the unit in it shows only "i". The null Owner is left out.
    EXPECT_EQ(Written(unit), R"({"h":{"i":0},"i":0,"s":1,"d":2})");
    // Here the same object is outermost, and the declared type Object doesn't matter.
    EXPECT_EQ(Written(Ref<Object>(home)), R"({"p":[1,2],"i":0,"s":1,"d":2})");
    EXPECT_EQ(Written(List<Ref<BaseDto>>{home}), R"([{"i":0}])");
}

TEST(JsonMain, ReadsWhatARecordKnowsAndKeepsItsDefaults) {
    // Names are compared with case, so "N" isn't "n". Unknown members are skipped with all they
    // contain, and members not mentioned keep the values from the constructor.
    const auto empty = JsonMain::FromJsonStr<UnitDto>(R"({"x":1,"N":"no","Secret":"no","d":5,"y":{"n":["a",{}]}})");
    EXPECT_TRUE(empty->Name.IsNull());
    EXPECT_EQ(empty->Path.Count(), 2);
    EXPECT_EQ(empty->Secret, "secret");
    EXPECT_EQ(empty->Double(), 2);

    // The second "n" is written with an escape and still counts as the same name, so the last
    // value wins. Null empties Level and Path, and the text behind the closing brace is ignored.
    const auto unit = JsonMain::FromJsonStr<UnitDto>(
        R"({"o":"me", "s" : 7, "l":null, "p":null, "Next":{"l":5,"Next":{"i":2}}, "e":[{"n":"a"}], "n":"first",
            "\u006e":"last", "i":9, "h":{"i":1}, "h":{"o":"x"}, "t":{"any":1}} and more)");
    EXPECT_EQ(unit->Owner, "me");
    EXPECT_EQ(unit->Speed(), 7);
    EXPECT_TRUE(unit->Path.IsNull());
    EXPECT_EQ(unit->Next->Level, 5);
    EXPECT_EQ(unit->Next->Next->Id, 2);
    EXPECT_EQ(unit->Escort[0]->Name, "a");
    EXPECT_EQ(unit->Name, "last");
    EXPECT_EQ(unit->Id, 9);
    EXPECT_EQ(unit->Home->Id, 0);  // A repeated member replaces the earlier one.
    // The content is dropped for lack of known members, but an object is made all the same.
    EXPECT_TRUE(unit->Tag);

    // Nothing to read gives a null reference, not an object with defaults.
    EXPECT_FALSE(JsonMain::FromJsonStr<UnitDto>(""));
    EXPECT_FALSE(JsonMain::FromJsonStr<UnitDto>(nullptr));
    EXPECT_FALSE(JsonMain::FromJsonStr<UnitDto>(" null"));
}

TEST(JsonMain, CodeNamesAreAModeOfTheirOwn) {
    auto unit = New<BaseDto>();
    unit->Id = 3;
    EXPECT_EQ(JsonMain::ToJsonStr(unit, true), R"({"Id":3})");
    EXPECT_EQ(JsonMain::ToJsonStr(unit), R"({"i":3})");
    // Only one of the two names is known in each mode, so the other is skipped as an unknown
    // member.
    EXPECT_EQ(JsonMain::FromJsonStr<BaseDto>(R"({"Id":4,"i":5})", true)->Id, 4);
    EXPECT_EQ(JsonMain::FromJsonStr<BaseDto>(R"({"Id":4,"i":5})")->Id, 5);
    // Fails on purpose while the mode is switched on. The next check shows that the failure
    // doesn't leave it on for later calls.
    EXPECT_THROW(JsonMain::FromJsonStr<BaseDto>("[", true), Exception);
    EXPECT_FALSE(JsonMain::IgnoreNames);
}

TEST(JsonMain, ClassTemplatesHaveATableForEachUse) {
    auto request = New<RequestDto<BaseDto>>();
    request->Input = New<UnitDto>();
    // The argument is BaseDto, so the unit's own members are left out here too.
    EXPECT_EQ(JsonMain::ToJsonStr(request), R"({"t":0,"o":{"i":0}})");
    const auto list = JsonMain::FromJsonStr<RequestDto<List<int32_t>>>(R"({"o":[1,2]})");
    EXPECT_EQ(list->Input.Count(), 2);
    // The name comes without the template's arguments.
    EXPECT_EQ(list->ToString(), "RequestDto");
}

class ShapeDto : public Object {
    VANTREL_OBJECT(ShapeDto)
    virtual int32_t Corners() const = 0;
};
// Isn't registered itself. It is only written through a reference to ShapeDto.
class CircleDto : public ShapeDto {
    int32_t Corners() const override { return 0; }
};
class DrawingDto : public Object {
    VANTREL_OBJECT(DrawingDto)
    List<Ref<ShapeDto>> Shapes;
};
// Its "i" clashes with the inherited Id, which has the same JSON name.
class AmbiguousDto : public BaseDto {
    VANTREL_OBJECT(AmbiguousDto)
    int32_t Index = 0;
};
VANTREL_TYPE(ShapeDto, Object)
VANTREL_TYPE(DrawingDto, Object, FIELD(Shapes, "s"))
VANTREL_TYPE(AmbiguousDto, BaseDto, FIELD(Index, "i"))

TEST(JsonMain, TypesThatCantBeReadOrWrittenSaySoEachTime) {
    constexpr auto Abstract =
        "JsonException: Unable to generate JSON parser for interface or abstract type ShapeDto";
    // The second round makes sure that a type which failed once isn't taken for known afterwards.
    for (int i = 0; i < 2; ++i) {
        // Fails even for null, so the type is checked before the value matters. For DrawingDto an
        // abstract element type is enough, although the text has no shapes.
        EXPECT_EQ(Read<ShapeDto>("null"), Abstract);
        EXPECT_EQ(Read<DrawingDto>("{}"), Abstract);
        EXPECT_EQ(
            Read<AmbiguousDto>("{}"),
            "JsonException: Found ambigous JSON name 'i' in the type AmbiguousDto on field setter generation");
        try {
            // When writing, the cause is wrapped: the outer message names the type, and the inner
            // one the clash.
            Written(New<AmbiguousDto>());
            ADD_FAILURE();
        } catch (const JsonException& e) {
            EXPECT_TRUE(e.Message().StartsWith(
                "Unexpected error during JSON writer generation for type AmbiguousDto:\r\n"));
            EXPECT_EQ(e.Inner()->Message(),
                      "Found ambigous JSON name 'i' in the type AmbiguousDto on field getter generation");
        }
    }
    auto drawing = New<DrawingDto>();
    drawing->Shapes = {New<CircleDto>()};
    // Writing the abstract type works, because nothing has to be created. ShapeDto has no
    // registered members, hence {}.
    EXPECT_EQ(Written(drawing), R"({"s":[{}]})");
}

class NoteDto : public Object {
    VANTREL_OBJECT(NoteDto)
    int32_t Zone = 1;
    // Isn't registered. Its code name equals the JSON name of Zone, and only Zone is meant by "z".
    int32_t z = 2;
    int32_t Kept = 3;
    List<Ref<NoteDto>> Replies;
};
class NotebookDto : public Object {
    VANTREL_OBJECT(NotebookDto)
    List<Ref<NoteDto>> Notes;
    Ref<NoteDto> First;
};
class PlainNoteDto : public Object {
    VANTREL_OBJECT(PlainNoteDto)
    int32_t Kept = 3;
    int32_t z = 2;
};
VANTREL_TYPE(NoteDto, Object, FIELD(Zone, "z"), FIELD(Kept, "k"), FIELD(Replies, "r"))
VANTREL_TYPE(NotebookDto, Object, SKIPPING(FIELD(Notes, "z"), "x, z"), FIELD(First, "f"))

TEST(JsonMain, AMemberCanLeaveNamesOutOfItsValue) {
    auto note = New<NoteDto>();
    note->Replies = {New<NoteDto>()};
    auto book = New<NotebookDto>();
    book->Notes = {note};
    book->First = New<NoteDto>();
    // The names are left out below Notes at every depth, so the reply lacks "z" as well. The
    // member "z" of the notebook itself stays, and First isn't affected.
    EXPECT_EQ(Written(book), R"({"z":[{"k":3,"r":[{"k":3}]}],"f":{"z":1,"k":3}})");
    EXPECT_EQ(Written(note), R"({"z":1,"k":3,"r":[{"z":1,"k":3}]})");
    // Leaving out applies to writing only; a "z" in the text is still read.
    EXPECT_EQ(JsonMain::FromJsonStr<NotebookDto>(R"({"z":[{"z":8}]})")->Notes[0]->Zone, 8);
}

// Used by no other test here, so that the threads below are the first to need its table.
class ThreadADto : public Object {
    VANTREL_OBJECT(ThreadADto)
    Ref<UnitDto> Unit;
    List<Ref<ThreadADto>> More;
};
VANTREL_TYPE(ThreadADto, Object, FIELD(Unit, "u"), FIELD(More, "m"))

TEST(JsonMain, TypesAreSeenFirstByManyThreads) {
    std::vector<std::thread> threads;
    // Counted by all threads at once, hence atomic.
    std::atomic<int> right = 0;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&] {
            // The members stand in the writer's order, so the result can be compared with the text
            // as it is.
            const String json = R"({"u":{"i":1,"s":1,"d":2},"m":[{},{"m":[]}]})";
            const auto read = JsonMain::FromJsonStr<ThreadADto>(json);
            // The text has no "p", so the default path would be added when writing.
            read->Unit->Path = nullptr;
            right += JsonMain::ToJsonStr(read) == json;
        });
    // The threads use variables of this function by reference and must end before the result is
    // read.
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(right, 8);
}

}
}
