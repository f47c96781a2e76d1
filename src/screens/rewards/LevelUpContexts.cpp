#include "screens/rewards/LevelUpContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

VANTREL_TYPE(LevelUpContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.LevelUpContext",
    FIELD(Level), FIELD(Text), FIELD(Gifts))

/// What the levels before that one take together.
static int64_t PointsBefore(int32_t level) {
    return level < 1 ? 0 : StaticData::Current()->UserLevelData->PointsForLevel[level - 1];
}

void LevelUpContext::Set() {
    const auto& [oldLevel, newLevel] = std::pair(CurrentState()->OldLevel, CurrentState()->NewLevel);
    Level.Set(newLevel);
    Text.Set(PointsBefore(newLevel) - PointsBefore(newLevel - 1));
    const auto prize = StaticData::Current()->UserLevelData->GetPrize(oldLevel + 1, newLevel);
    Gifts->Set(TrophyDataFactory::Get(AppModel::ReadUserOrUseCurrent(), prize, {.ValueFormatRequired = true}));
}

void LevelUpContext::ClosePopup() {
    PopupContext::ClosePopup();
    CurrentState()->Callback.SafeInvoke();
}

}
