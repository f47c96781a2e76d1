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
#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

/// A player whose state is given in wire form:
///
///     SignIn(R"({"r": 1, "a": {"l": 5}})");
///     Refresh(R"({"r": 2, "a": {"l": 6}})");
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

    /// Publishes a configuration of these members, in wire form, and what every one has.
    static void Configure(const std::string& members) {
        const auto json = R"({"yd":{},"ku":{},)" + members + "}";
        StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(String(json)), {});
    }

    /// What the sign-in switches on, and its other parameters.
    static void SetFeatures(const List<String>& parameters) {
        SignInResultDto result;
        result.SignInParameters = parameters;
        AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
    }

    static void SignIn(const char* gameData, int64_t id = 5) {
        const auto user = New<User>();
        user->Id = id;
        user->GameData = JsonMain::FromJsonStr<UserGameData>(gameData);
        AppModel::InitUser(user, List<int64_t>::New());
    }
    static void Refresh(const char* gameData) {
        AppModel::EditUser().UpdateOnFullUserRefresh(JsonMain::FromJsonStr<UserGameData>(gameData));
    }

    /// Notes each raise under this name, for `Raised`.
    template <class... Args>
    void Watch(const char* name, const UserEvent<Args...>& event) {
        event.Subscribe([this, name](const UserReadGuard&, const auto&...) { _raised.emplace_back(name); });
    }
    /// What was raised since the last call, in order; equal raises once.
    std::vector<std::string> Raised() {
        MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10));
        return std::exchange(_raised, {});
    }

private:
    std::vector<std::string> _raised;
};

}
