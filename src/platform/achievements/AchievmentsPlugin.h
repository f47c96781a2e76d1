#pragma once

#include "core/settings/ProjectConfigurationObject.h"
#include "platform/achievements/IAchievmentsPlugin.h"

namespace vantrel {

/// What this build knows of the games service: data/Config/AchievmentsPluginConfig.json.
class AchievmentsPluginConfig : public ProjectConfigurationObject<AchievmentsPluginConfig> {
    VANTREL_OBJECT(AchievmentsPluginConfig)
    List<String> LeaderboardsAndroid = List<String>::New();  // by the game's number
    List<String> LeaderboardsIos = List<String>::New();
    String AndroidPlayGamesAppId = "";
};

/// The device's games service, or one that does nothing where there is none.
class AchievmentPluginWrapper : public Implements<Object, IAchievmentsWrapper> {
public:
    Ref<IAchievmentsPlugin> Plugin() override;

private:
    Ref<IAchievmentsPlugin> _plugin;
};

}
