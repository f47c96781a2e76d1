/*
 * Checks how Normalizer carries a player's state forward in time: how far one call goes, which
 * events it runs on the way and what happens when one of them fails. Start signs in a small game
 * at At(0); the tests then take an edit guard, may add sources of their own, and call Normalize
 * with a target time. The random tests build states from a seed, advance them in uneven steps and
 * look at the end. Each seed disposes of its guard before it resets AppModel, as the next seed
 * signs in anew.
 */
#include "base/Exception.h"
#include "core/Locator.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NEvent.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserCommonData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "support/PlayerFixture.h"
#include "support/RandomJson.h"
#include "support/SandboxServer.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

// Hours may be negative or fractional: At(-1) is 23:00 on the last day of February, and At(0.5) is
// 00:30 on 1 March.
DateTime At(double hours) { return DateTime(2026, 3, 1).AddHours(hours); }

class NormalizerTest : public PlayerFixture {
protected:
    NormalizerTest() { Locator::Initialize(); }
    ~NormalizerTest() override { Locator::Reset(); }

    /// Starts a game at midnight, with a mine that produces 100 uranium per hour.
    static void Start(const std::string& state = "", const List<String>& features = {""}) {
        Configure(
            R"("AdditionalStorage":1000000,
               "SceneObjectTypes":[
                   {"Id":1,
                    "BuildingInfo":{"LevelInfos":[{"Resources":{"Uranium":100}},{"Resources":{"Uranium":200}}]}}])");
        SetFeatures(features);
        // The caller's text follows the last member, so it must begin with a comma. The brace that
        // closes the whole object is added behind it.
        SignIn(
            (R"({"Account":{"Resources":{}},"ConstructionData":{},"CommonData":{},"StatsData":{"MinedResources":{}},
                "Sector":{"SectorScene":{"SceneObjects":[
                    {"Id":1,"TypeId":1,"ConstructionInfo":{"Level":1},"BuildingInfo":{}}]}})" +
             state + "}")
                .c_str());
        auto user = AppModel::EditUser();
        user.Normalization().SetTime(At(0));
        user.RawGameData()->CommonData->LastSignInTime = At(0);
    }
    static double Uranium(const UserEditGuard& user) { return user.Resources().Raw()->Uranium; }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    // Members are built in the order of their declaration, so the clock has to stand above this
    // one.
    const Using<SteppedClock> usingClock{clock};
};

/// A source of events that the test defines. It records when it is asked.
class TestSource : public Implements<Object, INormalizable> {
public:
    explicit TestSource(Func<Ref<INEvent>()> next) : _next(std::move(next)) {}
    Ref<INEvent> GetNextEvent(UserEditGuard&, DateTime time) override {
        ++Asked;
        // The function runs before the time is compared, so one that throws does so even when
        // nothing is due.
        const auto event = _next();
        return event && event->Time() <= time ? event : nullptr;
    }
    int Asked = 0;

private:
    Func<Ref<INEvent>()> _next;
};

TEST_F(NormalizerTest, GoesToTheNextWholeSecondAndNeverBack) {
    Start();
    auto user = AppModel::EditUser();
    // One tick past 01:00:00 is rounded up to 01:00:01. The second call asks for 00:30 and gets
    // the time already reached. The uranium is that of 3601 seconds, about 100.028.
    EXPECT_EQ(Normalizer::Normalize(user, DateTime(At(1).Ticks() + 1)), At(1).AddSeconds(1));
    EXPECT_EQ(Normalizer::Normalize(user, At(0.5)), At(1).AddSeconds(1));
    EXPECT_NEAR(Uranium(user), 100 + 100.0 / 3600, 1e-9);
}

TEST_F(NormalizerTest, RatesAreKnownBeforeTheClockHasPassedTheState) {
    Start();
    auto user = AppModel::EditUser();
    Normalizer::Normalize(user, At(-1));
    EXPECT_EQ(user.Resources().ResourcesPerHour->Uranium, 100);
    EXPECT_EQ(user.Normalization().Time(), At(0));
}

TEST_F(NormalizerTest, WhatFailsStandsInNobodysWay) {
    Start();
    auto user = AppModel::EditUser();
    int failed = 0, repeated = 0, other = 0;
    // This list shares its contents with the one in the state, so sources added here take part in
    // the calls below.
    auto sources = user.RawGameData()->GetNormalizableList();
    sources.Add(New<TestSource>([]() -> Ref<INEvent> { throw InvalidOperationException("source"); }));
    sources.Add(New<TestSource>([&]() -> Ref<INEvent> {
        // The source offers this event whenever it is asked, even after the failure. The count of
        // one shows that the event is not tried again, not even by a later call.
        return New<WrappedUserEvent>(At(1), nullptr, [&](UserEditGuard&) {
            ++failed;
            throw InvalidOperationException("event");
        });
    }));
    // Running this event changes nothing that its source looks at, so the same event comes back.
    // It must run once, or the state would never get past At(2).
    sources.Add(New<TestSource>(
        [&]() -> Ref<INEvent> { return New<WrappedUserEvent>(At(2), nullptr, [&](UserEditGuard&) { ++repeated; }); }));
    sources.Add(New<TestSource>([&]() -> Ref<INEvent> {
        // These events fall on hours 3, 4 and 5. The call to 4.5 runs two of them and the call to
        // 10 runs the third.
        if (other >= 3) return nullptr;
        return New<WrappedUserEvent>(At(3 + other), nullptr, [&](UserEditGuard&) { ++other; });
    }));
    for (const double hour : {4.5, 10.0, 20.0}) EXPECT_EQ(Normalizer::Normalize(user, At(hour)), At(hour));
    EXPECT_EQ(failed, 1);
    EXPECT_EQ(repeated, 1);
    EXPECT_EQ(other, 3);
    EXPECT_NEAR(Uranium(user), 2000, 1e-6);
}

TEST_F(NormalizerTest, NobodyWaitsLongForTheState) {
    Start();
    auto user = AppModel::EditUser();
    int64_t count = 0;
    auto sources = user.RawGameData()->GetNormalizableList();
    sources.Add(New<TestSource>([&]() -> Ref<INEvent> {
        return New<WrappedUserEvent>(At(1).AddSeconds(static_cast<double>(count)), nullptr, [&](UserEditGuard&) {
            ++count;
            clock->AdvanceMilliseconds(1);
        });
    }));
    const DateTime reached = Normalizer::Normalize(user, At(2));
    // Each event costs a millisecond of the test's clock, and the call has to stop by that clock,
    // far short of At(2). It returns the time of its last event: after 200 events, At(1) plus 199
    // seconds.
    EXPECT_LT(count, 300);
    EXPECT_EQ(reached, At(1).AddSeconds(static_cast<double>(count - 1)));
    while (Normalizer::Normalize(user, At(2)) < At(2)) {
    }
    // One event per second from At(1) to At(2), both ends included, makes 3601. The breaks between
    // calls neither lose nor repeat one.
    EXPECT_EQ(count, 3601);
}

TEST_F(NormalizerTest, AnActionOnItsWayIsMadeUpForAfterwards) {
    // The two times are At(0) and At(1) in milliseconds, so the research ends halfway to At(2).
    Start(
        R"(,"TechnologyCenter":{"ResearchedTechnologies":[
               {"TypeId":5,"TechnologyInfo":{},
                "ConstructionInfo":{
                    "Level":1,"ConstructionStartTime":1772323200000,"ConstructionFinishTime":1772326800000}}]})",
        {"local_storage:0.5;10"});
    auto user = AppModel::EditUser();
    Normalizer::SetMode(user, NormalizationMode::Light, true);
    Normalizer::Normalize(user, At(2));
    EXPECT_NEAR(Uranium(user), 200, 1e-9);
    EXPECT_EQ(user.Technologies().Get()[0]->Level(), 1);

    Normalizer::SetMode(user, NormalizationMode::Light, true);  // This keeps the state that the first call has saved.
    Normalizer::SetMode(user, NormalizationMode::Full, true);
    // Light mode has counted uranium but left the research unfinished. Full mode returns to the
    // state saved at At(0), so the next call runs the same two hours again and the uranium is not
    // counted twice.
    EXPECT_EQ(user.Normalization().Time(), At(0));
    EXPECT_EQ(Uranium(user), 0);
    Normalizer::Normalize(user, At(2));
    EXPECT_NEAR(Uranium(user), 200, 1e-9);
    EXPECT_EQ(user.Technologies().Get()[0]->Level(), 2);
}

TEST_F(NormalizerTest, TheNextPlayerStartsAnew) {
    {
        Start();
        auto user = AppModel::EditUser();
        Normalizer::SetMode(user, NormalizationMode::Light, true);
    }
    AppModel::Reset();
    Start();
    auto user = AppModel::EditUser();
    EXPECT_EQ(Normalizer::Mode(), NormalizationMode::Full);
}

/// Tests the normalization with random states.
class NormalizerRandomTest : public PlayerFixture {
protected:
    NormalizerRandomTest() { Locator::Initialize(); }
    ~NormalizerRandomTest() override { Locator::Reset(); }

    /// Publishes a configuration that lacks some random types.
    void ConfigureWithGaps(RandomJson& random) {
        // The text is parsed anew for each seed, so the gaps of one seed do not add to those of
        // the next.
        const auto data = JsonMain::FromJsonStr<StaticData>(configuration);
        for (int64_t missing = random.Pick(15); missing > 0; --missing)
            data->SceneObjectTypes.RemoveAt(static_cast<int32_t>(random.Pick(data->SceneObjectTypes.Count())));
        for (const auto& type : data->SceneObjectTypes) random.Ids.push_back(type->Id);
        StaticData::SetCurrent(data, {});
        List<String> features{"generals_enabled",      "wisdom_skills",
                              "skill_tree_enabled",    "vip",
                              "alliance_city_enabled", "inventory_settings_enabled",
                              "troops_levels_enabled", "hospital_enabled",
                              "cheatgrab_fixed",       "hospital_moveFreeToPaidOnLossesExpire",
                              "alliance_help_enabled", "consumption_boosts_enabled",
                              "local_storage:0.5;10"};
        for (const char* feature :
             {"claimed_troops_orders_2_enabled", "allow_troops_starvation", "resources_incoming_limit_disabled"})
            if (random.Chance(50)) features.Add(feature);
        SetFeatures(features);
    }

    /// Advances the state to this time in several random steps.
    static void Advance(UserEditGuard& user, DateTime to, RandomJson& random) {
        // The loop goes by the time of the state and not by the targets, because a call may stop
        // early. A step is 1 to 9000 minutes, or up to 6.25 days; the least of one minute keeps
        // each target ahead of the state.
        while (user.Normalization().Time() < to) {
            const DateTime target = user.Normalization().Time().AddMinutes(static_cast<double>(1 + random.Pick(9'000)));
            Normalizer::Normalize(user, std::min(target, to));
        }
    }

    const SandboxServer server;
    const String configuration = server.Get("configuration.wire");
};

/// Returns a random state. Tries again if a list refuses two records with the same key.
Ref<UserGameData> ReadState(RandomJson& random) {
    for (;;) try {
            return JsonMain::FromJsonStr<UserGameData>(String(random.Write(*TypeOf<UserGameData>)));
        } catch (const ArgumentException&) {
        }
}

TEST_F(NormalizerRandomTest, ReachesItsEndFromAnyState) {
    constexpr uint32_t Seeds = 200;  // Thousands of seeds have passed before.
    for (uint32_t seed = 1; seed <= Seeds; ++seed) {
        SCOPED_TRACE(seed);
        RandomJson random(seed);
        random.Now = At(0);
        ConfigureWithGaps(random);
        SignIn("{}");
        auto user = AppModel::EditUser();
        UpdatableUtils::CopyMembers(*user.RawGameData(), *ReadState(random));
        user.Normalization().SetTime(At(static_cast<double>(random.Pick(48)) - 24));
        // Nothing is compared afterwards: the test passes if no call throws and the loop comes to
        // its end.
        Advance(user, At(24 * 20), random);
        user.Dispose();
        AppModel::Reset();
    }
}

TEST_F(NormalizerRandomTest, EverythingIsFinishedOnce) {
    for (uint32_t seed = 1; seed <= 100; ++seed) {
        SCOPED_TRACE(seed);
        RandomJson random(seed);
        ConfigureWithGaps(random);
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        AppModel::InitUser(player, List<int64_t>::New());
        auto user = AppModel::EditUser();
        auto& data = *user.RawGameData();
        data.NormalizationTime = data.CommonData->LastSignInTime = At(0);

        // Info is shared with the object in the state and shows the result later, while Level and
        // InProgress keep what was there before.
        struct Work {
            Ref<ConstructionObjInfo> Info;
            int32_t Level;
            bool InProgress;
        };
        std::vector<Work> all;
        const auto build = [&](const Ref<SceneObject>& object) {
            const auto info = object->ConstructionInfo = New<ConstructionObjInfo>();
            info->Level = static_cast<int32_t>(random.Pick(12));
            if (random.Chance(60)) {
                info->ConstructionStartTime = At(-1);
                // The end lies between 24 hours before At(0) and 215 hours after it, so some work
                // is overdue at the start and some can still be going on at At(120).
                info->ConstructionFinishTime = At(static_cast<double>(random.Pick(240)) - 24);
            }
            all.push_back({info, info->Level, info->ConstructionFinishTime.has_value()});
        };
        auto buildings = data.Sector->SectorScene->SceneObjects;
        for (int64_t i = random.Pick(60); i > 0; --i) {
            const auto building = New<SceneObject>();
            building->Id = 10'000 + i;
            building->TypeId = random.Ids[random.Pick(random.Ids.size())];
            building->BuildingInfo = New<BuildingObjInfo>();
            buildings.Add(building);
        }
        for (const auto& building : buildings) build(building);
        for (const auto& technology : data.TechnologyCenter->ResearchedTechnologies) build(technology);
        const int32_t count = buildings.Count();

        Advance(user, At(120), random);
        EXPECT_EQ(user.Sector().Buildings().Count(), count);
        for (const auto& work : all) {
            // Finished work can change the speed of the other work.
            const auto& finish = work.Info->ConstructionFinishTime;
            EXPECT_TRUE(!finish || *finish > At(120));
            // Work at level 4 that has ended must be at level 5 with its finish time cleared. If
            // its finish time is still ahead, at hour 200 for example, it stays at level 4.
            EXPECT_EQ(work.Info->Level, work.InProgress && !finish ? work.Level + 1 : work.Level);
        }
        user.Dispose();
        AppModel::Reset();
    }
}

}
}
