#pragma once

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "base/TimeSpan.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "core/UserEvent.h"
#include "core/UserEventQueue.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/settings/SettingsManager.h"
#include "support/FromNames.h"

namespace vantrel {

/// A test with a player. The test gives the player's state and the configuration with the names of the code:
///
///     SignIn(R"({"Revision":1,"Account":{"Level":5}})");
///     Refresh(R"({"Revision":2,"Account":{"Level":6}})");
///     EXPECT_EQ(AppModel::ReadUser().RawGameData()->Account->Level, 6);
class PlayerFixture : public testing::Test {
protected:
    PlayerFixture() {
        Locator::Initialize();
        MainThread::InitOnMainThread();
        MainThread::AddSubscriber(Ref<IEvents>(&AppModel::UserEvents()));
        SetFeatures(List<String>::New());
    }
    ~PlayerFixture() override {
        AppModel::Reset();
        Locator::Reset();
        MainThread::Reset();
        StaticData::SetCurrent(nullptr, {});
    }

    /// Publishes a configuration with these members of `StaticData`. Adds `AllianceData` and `KnownUsersData`, which
    /// every configuration needs.
    static void Configure(const std::string& members) {
        StaticData::SetCurrent(FromNames<StaticData>(R"({"AllianceData":{},"KnownUsersData":{},)" + members + "}"), {});
    }

    /// Sets the parameters of the sign-in. Most of them switch on a feature.
    static void SetFeatures(const List<String>& parameters) {
        SignInResultDto result;
        result.SignInParameters = parameters;
        AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
    }

    static void SignIn(const char* gameData, int64_t id = 5) {
        const auto user = New<User>();
        user->Id = id;
        user->GameData = FromNames<UserGameData>(gameData);
        AppModel::InitUser(user, List<int64_t>::New());
    }
    static void Refresh(const char* gameData) {
        AppModel::EditUser().UpdateOnFullUserRefresh(FromNames<UserGameData>(gameData));
    }

    /// Records each time that the event is raised, see `Raised`.
    template <class... Args>
    void Watch(const char* name, const UserEvent<Args...>& event) {
        event.Subscribe([this, name](const UserReadGuard&, const auto&...) { _raised.emplace_back(name); });
    }
    /// Returns the names of the watched events that were raised since the last call. Equal events in one frame count
    /// once.
    std::vector<std::string> Raised() {
        MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10));
        return std::exchange(_raised, {});
    }

private:
    std::vector<std::string> _raised;
};

}
