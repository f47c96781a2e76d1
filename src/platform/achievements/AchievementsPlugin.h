#pragma once

#include "core/settings/ProjectConfigurationObject.h"
#include "platform/achievements/IAchievementsPlugin.h"

namespace vantrel {

/// The ids of this game and its leaderboards in the device's games service, such as Google Play Games. They are stored
/// in data/Config/AchievmentsPluginConfig.json.
class AchievmentsPluginConfig : public ProjectConfigurationObject<AchievmentsPluginConfig> {
    VANTREL_OBJECT(AchievmentsPluginConfig)
    List<String> LeaderboardsAndroid = List<String>::New();  // by the value of `Boards`
    List<String> LeaderboardsIos = List<String>::New();
    String AndroidPlayGamesAppId = "";
};

/// Gives access to the games service of an Android device (Google Play Games). On other devices, `Plugin()` returns an
/// implementation that does nothing.
class AchievementPluginWrapper : public Implements<Object, IAchievementsWrapper> {
public:
    Ref<IAchievementsPlugin> Plugin() override;

private:
    Ref<IAchievementsPlugin> _plugin;
};

}
