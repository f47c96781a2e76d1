#pragma once

#include "core/settings/ProjectConfigurationObject.h"
#include "platform/achievements/IAchievmentsPlugin.h"

namespace vantrel {

/// The configuration of the games service: data/Config/AchievmentsPluginConfig.json.
class AchievmentsPluginConfig : public ProjectConfigurationObject<AchievmentsPluginConfig> {
    VANTREL_OBJECT(AchievmentsPluginConfig)
    List<String> LeaderboardsAndroid = List<String>::New();  // by the value of `Boadrs`
    List<String> LeaderboardsIos = List<String>::New();
    String AndroidPlayGamesAppId = "";
};

/// Gives access to the device's games service. If the device has none, `Plugin()` returns an implementation that does
/// nothing.
class AchievmentPluginWrapper : public Implements<Object, IAchievmentsWrapper> {
public:
    Ref<IAchievmentsPlugin> Plugin() override;

private:
    Ref<IAchievmentsPlugin> _plugin;
};

}
