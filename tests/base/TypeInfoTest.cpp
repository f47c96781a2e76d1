/*
 * Tests finding types by name, creating their objects, reaching members through Value, and
 * converting enums to and from text. The sample classes are declared first and then registered
 * with their members, which makes the lookups possible. Tank adds one property and inherits the
 * rest from Unit, so looking up its members also covers the base class.
 */
#include "base/TypeInfo.h"

#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/Number.h"
#include "base/Register.h"

namespace vantrel {
namespace sample {

// Angry follows Busy and is therefore 6; Worst is 16.
VANTREL_ENUM(Mood, int32_t, Calm = 0, Busy = 5, Angry, Worst = 1 << 4)
VANTREL_FLAGS(Layers, int32_t, None = 0, Ground = 1, Air = 2, Both = Ground | Air, Sea = 0x4)

class Position : public Object {
    VANTREL_OBJECT(Position)
    int32_t X = 0;
};

class Unit : public Object {
    VANTREL_OBJECT(Unit)
    VANTREL_NESTED_ENUM(States, int32_t, Idle, Moving)

    int64_t Id = 7;
    Ref<sample::Position> Position;  // a field may be named like its type
    List<Ref<Unit>> Escort;
    Dictionary<int32_t, double> Costs;
    std::optional<int32_t> Level;
    sample::Mood Mood = Mood::Calm;
    States State = States::Idle;

    double Speed() const { return _speed; }
    void SetSpeed(double value) { _speed = value; }
    // Changes the object and also returns a value, so a call by name can be checked for both
    // effects.
    int32_t Move(Ref<sample::Position> to, int32_t steps) {
        Position = to;
        return to->X + steps;
    }

private:
    double _speed = 1.5;
};

class Tank : public Unit {
    VANTREL_OBJECT(Tank)
    String Name;
};

// The quoted text is the member's name in JSON. Without one, as for Position below, the member's
// own name is used.
VANTREL_TYPE(Position, Object, FIELD(X, "x"))
VANTREL_TYPE(Unit, Object,
    FIELD(Id, "i"),
    FIELD(Position),
    FIELD(Escort, "e"),
    FIELD(Costs, "c"),
    FIELD(Level, "l"),
    FIELD(Mood, "m"),
    HIDDEN(State),
    HIDDEN(_speed),
    COMPUTED(Speed, "s"),
    METHOD(Move))
VANTREL_TYPE(Tank, Unit, PROPERTY(Name, "n"))

}

using namespace sample;

TEST(TypeInfo, ClassesAreFoundByNameAndMade) {
    const auto* type = Types::Find("Tank");
    ASSERT_EQ(type, &Tank::ThisType);
    EXPECT_TRUE(type->Is(Unit::ThisType));
    // create returns a bare pointer, and Adopt puts it under the care of a Ref.
    auto made = Ref<Object>::Adopt(type->create());
    EXPECT_TRUE(made.Is<Tank>());
    EXPECT_EQ(&made->GetType(), type);
    EXPECT_EQ(made->ToString(), "Tank");
    EXPECT_EQ(type->FindMember("Id")->json, "i");
    // The prefix holds the comma, quotes and colon ready to be written before the value.
    EXPECT_EQ(type->FindMember("Position")->prefix, ",\"Position\":");
    EXPECT_EQ(type->FindMember("Nothing"), nullptr);
}

TEST(TypeInfo, MembersAreReadSetAndCalledByName) {
    auto unit = New<Tank>();
    // Members are looked up through Tank, although most of them are declared in Unit.
    const auto set = [&](const char* name, Value value) { Value::Set(*unit, *Tank::ThisType.FindMember(name), value); };
    const auto get = [&](const char* name) { return Value::Get(*unit, *Tank::ThisType.FindMember(name)); };

    EXPECT_EQ(get("Id").To<int32_t>(), 7);
    set("Id", Value::Of(2.9));
    // A double stored into a whole-number field loses its fraction: 2.9 becomes 2.
    EXPECT_EQ(unit->Id, 2);
    set("Level", Value::Of(int64_t{3}));
    EXPECT_EQ(unit->Level, 3);
    EXPECT_EQ(get("Level").To<double>(), 3.0);
    set("Level", nullptr);
    // Null empties an optional field, whereas for the plain number Id it throws, as shown further
    // down.
    EXPECT_FALSE(unit->Level);
    EXPECT_TRUE(get("Level").IsNull());
    set("Mood", Value::Of("Angry"));
    // An enum field accepts the name of a value as text.
    EXPECT_EQ(unit->Mood, Mood::Angry);
    EXPECT_EQ(get("Mood").ToString(), "Angry");
    set("Speed", Value::Of(4));
    EXPECT_EQ(get("Speed").To<double>(), 4.0);

    auto position = New<Position>();
    position->X = 5;
    Value result;
    const Value args[] = {Value::Of(position), Value::Of(3)};
    const auto* move = Tank::ThisType.FindMember("Move");
    ASSERT_EQ(move->parameters.size(), 2u);
    // Arguments are passed as an array in parameter order, and the result is written through the
    // pointer. Here it is X + steps = 5 + 3 = 8.
    move->call(unit.Get(), args, &result);
    EXPECT_EQ(result.To<int32_t>(), 8);
    EXPECT_EQ(get("Position").ToObject(), position);
    // The target type is checked on setting: a Tank is an Object but not a Position.
    EXPECT_THROW(set("Position", Value::Of(unit)), InvalidCastException);
    EXPECT_THROW(set("Id", nullptr), NullReferenceException);
    set("Position", nullptr);
    EXPECT_FALSE(unit->Position);
}

TEST(Enum, KnowsItsNames) {
    EXPECT_EQ(ToString(Mood::Angry), "Angry");
    EXPECT_EQ(ToString(Mood::Worst), "Worst");
    // A value without a name is written as its number.
    EXPECT_EQ(ToString(Mood(99)), "99");
    EXPECT_EQ(ToString(Unit::States::Moving), "Moving");
    EXPECT_EQ(ToString(Layers::Ground | Layers::Sea), "Ground, Sea");
    // 1 | 2 is 3, which has its own name, so that is used instead of a list. Ground with Sea is 5
    // and has none.
    EXPECT_EQ(ToString(Layers::Ground | Layers::Air), "Both");
    EXPECT_EQ(ParseEnum<Layers>("Sea, Air"), Layers::Sea | Layers::Air);
    // Numbers are accepted as well as names, with blanks around them.
    EXPECT_EQ(ParseEnum<Mood>(" 16 "), Mood::Worst);
    EXPECT_THROW(ParseEnum<Mood>("angry"), ArgumentException);
    EXPECT_EQ(ParseEnum<Mood>("angry", true), Mood::Angry);
}

}
