// Measures how long it takes to read and write a player's state as JSON. Compares this to RapidJSON and simdjson, which
// read it into their own trees.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <simdjson.h>

#include <random>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Register.h"
#include "json/JsonMain.h"

namespace vantrel {
namespace {

// Generates a large player state, writes it once to JSON and uses this text for all five
// benchmarks. Maker fills the types below with random numbers from a fixed seed, so each run of
// the program works on the same state. StateText() keeps the text, and the benchmarks call it
// before their loops, so that making it is not measured. JsonMain reads the text into these
// registered types, while RapidJSON and simdjson get the same text but build generic trees. The
// rates are bytes of this text per second.
VANTREL_ENUM(OrderType, int32_t, None = 0, Attack = 1, Support = 2, Trade = 3)

class MapPos : public Object {
    VANTREL_OBJECT(MapPos)
    int32_t X = 0;
    int32_t Y = 0;
};
class Resources : public Object {
    VANTREL_OBJECT(Resources)
    double Gold = 0;
    int64_t Titanite = 0;
    int64_t Uranium = 0;
    int64_t Money = 0;
};
class Troops : public Object {
    VANTREL_OBJECT(Troops)
    Dictionary<int32_t, int64_t> CountByType;
};
class Building : public Object {
    VANTREL_OBJECT(Building)
    int32_t Id = 0;
    int32_t Type = 0;
    int32_t Level = 0;
    int32_t X = 0;
    int32_t Y = 0;
    bool Flipped = false;
    std::optional<int32_t> Skin;
    DateTime Started;
    DateTime Finished;
};
class Order : public Object {
    VANTREL_OBJECT(Order)
    int64_t Id = 0;
    OrderType Type = OrderType::None;
    int64_t Owner = 0;
    int64_t Target = 0;
    Ref<MapPos> From;
    Ref<MapPos> To;
    DateTime Sent;
    TimeSpan Duration;
    Ref<vantrel::Troops> Troops;
    Ref<vantrel::Resources> Resources;
    std::optional<DateTime> Returned;
};
class Message : public Object {
    VANTREL_OBJECT(Message)
    int64_t Id = 0;
    int64_t From = 0;
    String Name;
    String Text;
    DateTime Date;
    bool Read = false;
    List<int64_t> To;
};
class Sector : public Object {
    VANTREL_OBJECT(Sector)
    int64_t Id = 0;
    String Name;
    Ref<MapPos> Position;
    Ref<vantrel::Resources> Resources;
    double Efficiency = 0;
    List<Ref<Building>> Buildings;
    Ref<vantrel::Troops> Troops;
};
class PlayerState : public Object {
    VANTREL_OBJECT(PlayerState)
    int64_t Id = 0;
    String Name;
    int64_t Points = 0;
    DateTime Time;
    List<Ref<Sector>> Sectors;
    List<Ref<Order>> Orders;
    List<Ref<Message>> Messages;
    Dictionary<int32_t, Ref<Resources>> Prices;
};
// The short names must be unique only within a type: "t" is CountByType in Troops, Type in
// Building and To in Message.
VANTREL_TYPE(MapPos, Object, FIELD(X, "x"), FIELD(Y, "y"))
VANTREL_TYPE(Resources, Object,
    FIELD(Gold, "g"), FIELD(Titanite, "t"), FIELD(Uranium, "u"), FIELD(Money, "m"))
VANTREL_TYPE(Troops, Object, FIELD(CountByType, "t"))
VANTREL_TYPE(Building, Object,
    FIELD(Id, "i"), FIELD(Type, "t"), FIELD(Level, "l"), FIELD(X, "x"), FIELD(Y, "y"), FIELD(Flipped, "f"),
    FIELD(Skin, "s"), FIELD(Started, "b"), FIELD(Finished, "e"))
VANTREL_TYPE(Order, Object,
    FIELD(Id, "i"), FIELD(Type, "t"), FIELD(Owner, "o"), FIELD(Target, "ti"), FIELD(From, "f"), FIELD(To, "p"),
    FIELD(Sent, "s"), FIELD(Duration, "d"), FIELD(Troops, "u"), FIELD(Resources, "r"), FIELD(Returned, "rt"))
VANTREL_TYPE(Message, Object,
    FIELD(Id, "i"), FIELD(From, "u"), FIELD(Name, "n"), FIELD(Text, "m"), FIELD(Date, "d"), FIELD(Read, "r"),
    FIELD(To, "t"))
VANTREL_TYPE(Sector, Object,
    FIELD(Id, "i"), FIELD(Name, "n"), FIELD(Position, "p"), FIELD(Resources, "r"), FIELD(Efficiency, "e"),
    FIELD(Buildings, "b"), FIELD(Troops, "u"))
VANTREL_TYPE(PlayerState, Object,
    FIELD(Id, "i"), FIELD(Name, "n"), FIELD(Points, "p"), FIELD(Time, "t"), FIELD(Sectors, "s"), FIELD(Orders, "o"),
    FIELD(Messages, "m"), FIELD(Prices, "r"))

class Maker {
public:
    // The random numbers are drawn in the order of these statements. An extra number or another
    // order changes all values that follow, and the text with them, so results from before and
    // after such a change can't be compared exactly. The 60 sectors with 250 buildings each make
    // 15,000 buildings.
    Ref<PlayerState> Make() {
        auto state = New<PlayerState>();
        state->Id = Number(1, 100'000'000);
        state->Name = "Commander";
        state->Points = Number(1, 1'000'000'000);
        state->Time = Date();
        state->Sectors = Many(60, [&] {
            auto sector = New<Sector>();
            sector->Id = Number(1, 100'000'000);
            sector->Name = Text(2);
            sector->Position = Position();
            sector->Resources = SomeResources();
            // 4567 becomes 45.67, so the text also contains numbers with a fraction.
            sector->Efficiency = static_cast<double>(Number(0, 10'000)) / 100;
            sector->Buildings = Many(250, [&] {
                auto building = New<Building>();
                building->Id = static_cast<int32_t>(Number(1, 100'000));
                building->Type = static_cast<int32_t>(Number(1, 300));
                building->Level = static_cast<int32_t>(Number(1, 30));
                building->X = static_cast<int32_t>(Number(0, 100));
                building->Y = static_cast<int32_t>(Number(0, 100));
                building->Flipped = Number(0, 1);
                // One building in ten gets a skin; the others leave the optional empty. In the
                // same way, one order in three gets resources and one in four a return date, so
                // readers and writers also meet fields without a value.
                if (Number(0, 9) == 0) building->Skin = static_cast<int32_t>(Number(1, 40));
                building->Started = Date();
                building->Finished = Date();
                return building;
            });
            sector->Troops = SomeTroops();
            return sector;
        });
        state->Orders = Many(8'000, [&] {
            auto order = New<Order>();
            order->Id = Number(1, 100'000'000);
            order->Type = static_cast<OrderType>(Number(1, 3));
            order->Owner = Number(1, 100'000'000);
            order->Target = Number(1, 100'000'000);
            order->From = Position();
            order->To = Position();
            order->Sent = Date();
            order->Duration = TimeSpan::FromSeconds(static_cast<double>(Number(100, 100'000)));
            order->Troops = SomeTroops();
            if (Number(0, 2) == 0) order->Resources = SomeResources();
            if (Number(0, 3) == 0) order->Returned = Date();
            return order;
        });
        state->Messages = Many(6'000, [&] {
            auto message = New<Message>();
            message->Id = Number(1, 100'000'000);
            message->From = Number(1, 100'000'000);
            message->Name = Text(1);
            message->Text = Text(static_cast<int>(Number(3, 40)));
            message->Date = Date();
            message->Read = Number(0, 1);
            message->To = {Number(1, 100'000'000), Number(1, 100'000'000)};
            return message;
        });
        state->Prices = Dictionary<int32_t, Ref<Resources>>::New();
        for (int32_t i = 0; i < 2'000; ++i) state->Prices.Add(i, SomeResources());
        return state;
    }

private:
    // Both ends are included. Number(0, 1) therefore gives false or true when it is stored in a
    // bool.
    int64_t Number(int64_t from, int64_t to) { return std::uniform_int_distribution<int64_t>(from, to)(_random); }
    DateTime Date() { return DateTime::FromUnixMilliseconds(Number(1'500'000'000'000, 1'700'000'000'000)); }
    String Text(int words) {
        // Some words need care in JSON: quotes and the line break must be escaped, and the è takes
        // two bytes in UTF-8. So the texts can't always be copied unchanged.
        static constexpr std::string_view Words[] = {"attack", "at",  "dawn", "the",    "\"north\"", "base\n",
                                                     "needs",  "more", "troops", "très", "vite",      "ok"};
        std::string text;
        // Puts a space before each word but the first. The last index is the size minus 1 because
        // Number() can return its upper end.
        for (int i = 0; i < words; ++i) text.append(i ? " " : "").append(Words[Number(0, std::size(Words) - 1)]);
        return text;
    }
    Ref<MapPos> Position() {
        auto position = New<MapPos>();
        position->X = static_cast<int32_t>(Number(-5'000, 5'000));
        position->Y = static_cast<int32_t>(Number(-5'000, 5'000));
        return position;
    }
    Ref<Resources> SomeResources() {
        auto resources = New<Resources>();
        resources->Gold = static_cast<double>(Number(0, 100'000)) / 10;
        resources->Titanite = Number(0, 10'000'000);
        resources->Uranium = Number(0, 10'000'000);
        resources->Money = Number(0, 10'000'000);
        return resources;
    }
    Ref<Troops> SomeTroops() {
        auto troops = New<Troops>();
        troops->CountByType = Dictionary<int32_t, int64_t>::New();
        // The count from 1 to 8 is drawn once, before the first round. Types can repeat, so Set()
        // is used here and the dictionary can end up with fewer entries.
        for (auto i = Number(1, 8); i > 0; --i)
            troops->CountByType.Set(static_cast<int32_t>(Number(1, 120)), Number(1, 5'000));
        return troops;
    }
    template <class MakeOne>
    List<std::invoke_result_t<MakeOne>> Many(int count, MakeOne make) {
        auto list = List<std::invoke_result_t<MakeOne>>::New();
        for (int i = 0; i < count; ++i) list.Add(make());
        return list;
    }

    std::mt19937 _random{1};
};

const String& StateText() {
    // Made at the first call and never deleted, so the reference stays valid until the program
    // ends.
    static const String& text = *new String(JsonMain::ToJsonStr(Maker().Make()));
    return text;
}

/// Keeps freed memory in the process. Otherwise the C library returns it to the system after each round, and the
/// benchmark would measure mostly that. A running game reuses its memory soon.
void KeepMemory() {
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    // 1 << 30 bytes are 1 GiB. The setting applies to the whole process and stays in force after
    // the benchmark that calls this.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
}

void JsonRead(benchmark::State& state) {
    KeepMemory();
    const auto& text = StateText();
    // The result is a temporary, so the time includes releasing it in each round.
    for (auto _ : state) benchmark::DoNotOptimize(JsonMain::FromJsonStr<PlayerState>(text));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations()) * text.Size());
}
void JsonReadRapidJson(benchmark::State& state) {
    KeepMemory();
    const auto& text = StateText();
    for (auto _ : state) {
        // Created in the loop, so that freeing the tree counts here too, as in JsonRead().
        rapidjson::Document document;
        document.Parse(text.CStr(), static_cast<size_t>(text.Size()));
        // SkipWithError() doesn't leave the loop body. It marks the run as failed, and the loop
        // stops before its next round.
        if (document.HasParseError()) state.SkipWithError("RapidJSON can't read it");
        benchmark::DoNotOptimize(document);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations()) * text.Size());
}
void JsonReadSimdjson(benchmark::State& state) {
    KeepMemory();
    // simdjson may read beyond the end of the text and needs spare bytes there. padded_string
    // copies the text and adds them, before the measurement.
    const simdjson::padded_string text(StateText().View());
    // The parser lives outside the loop and reuses its buffers. The tree points into them, so it
    // is valid only until the next parse.
    simdjson::dom::parser parser;
    for (auto _ : state) {
        simdjson::dom::element tree;
        if (parser.parse(text).get(tree)) state.SkipWithError("simdjson can't read it");
        benchmark::DoNotOptimize(tree);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations()) * static_cast<int64_t>(text.size()));
}
void JsonWrite(benchmark::State& state) {
    const auto player = JsonMain::FromJsonStr<PlayerState>(StateText());
    // Checks once, outside the measured time, that reading and writing again gives the identical
    // text. A value that the reader drops or changes then shows up as an error and not as a fast
    // time.
    if (JsonMain::ToJsonStr(player) != StateText()) state.SkipWithError("Reading lost something");
    for (auto _ : state) benchmark::DoNotOptimize(JsonMain::ToJsonStr(player));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations()) * StateText().Size());
}
void JsonWriteRapidJson(benchmark::State& state) {
    rapidjson::Document document;
    document.Parse(StateText().CStr());
    for (auto _ : state) {
        rapidjson::StringBuffer buffer;
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        document.Accept(writer);
        benchmark::DoNotOptimize(buffer.GetString());
    }
    // Counts the bytes of the text that was read, not of the buffer. RapidJSON may write some
    // numbers or characters with another length, but with the same base the rates can be compared.
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations()) * StateText().Size());
}
BENCHMARK(JsonRead)->Unit(benchmark::kMillisecond);
BENCHMARK(JsonReadRapidJson)->Unit(benchmark::kMillisecond);
BENCHMARK(JsonReadSimdjson)->Unit(benchmark::kMillisecond);
BENCHMARK(JsonWrite)->Unit(benchmark::kMillisecond);
BENCHMARK(JsonWriteRapidJson)->Unit(benchmark::kMillisecond);

}
}
