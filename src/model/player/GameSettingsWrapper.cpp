#include "model/player/GameSettingsWrapper.h"

#include "base/text/Culture.h"
#include "core/AppModel.h"
#include "model/player/UserGameData.h"
#include "model/player/UserGameSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

String GameSettingsWrapperReadOnly::LocaleName() const {
    const auto& settings = GameData().UserGameSettings;
    return settings && !settings->LocaleName.IsNull() ? settings->LocaleName
                                                      : AppModel::Settings().GetDeviceCulture().Name;
}

}
