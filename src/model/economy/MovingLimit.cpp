/*
 * Completes the message of a march limit error: the error code selects one of the player's limits
 * and a text for players at the last technology level, and the number is then formatted into the
 * message.
 */
#include "model/economy/MovingLimit.h"

#include "base/Number.h"
#include "base/text/Culture.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/UnitLimits.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/UserReadGuard.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "services/errors/ErrorHandler.h"
#include "services/text/Localizer.h"

namespace vantrel {

/// The technology `NumberOfMarches` raises the limit. If the technology has its last level, the message doesn't suggest
/// research any more.
void InsertMovingLimit(CmdErrorMessage& message, ErrorCode code) {
    // This selects a field of `MarchLimits`, not a value, so the switch can choose it before the
    // player's data is read. Codes that leave it unset return early.
    Limit MarchLimits::*limit;
    // Attacks and recon have the same text. Only caravans have another one.
    const char* lastLevelTextKey = "model-logic-errorManager-attackMovingLimitReachedTechMaxLevel";
    switch (code) {
    case ErrorCode::Unit_CaravanMovingLimitReached:
        limit = &MarchLimits::CaravansCount;
        lastLevelTextKey = "model-logic-errorManager-caravanMovingLimitReachedTechMaxLevel";
        break;
    case ErrorCode::Unit_AttackMovingLimitReached: limit = &MarchLimits::AttackCount; break;
    case ErrorCode::Unit_ReconMovingLimitReached: limit = &MarchLimits::ReconCount; break;
    default: return;
    }
    const auto user = AppModel::ReadUser();
    const auto& technologies = user.Technologies();
    constexpr auto MarchesTechnology = static_cast<int32_t>(TechnologyTypeId::NumberOfMarches);
    const auto type = StaticData::GetObjectType(MarchesTechnology);
    // Replace the text before `Format` runs, because `Format` takes `MainMessage` as its pattern.
    // For example, if the technology has 5 levels, the text changes once level 5 is active.
    if (type && technologies.HasActiveTechnology(MarchesTechnology, type->TechnologyInfo->LevelsCount()))
        message.MainMessage = Localizer::SafeLocalize(lastLevelTextKey);
    const auto maxCount = technologies.GetMovingUnitCountLimit().*limit;
    // If there is no limit value, the message shows 0.
    message.MainMessage = Format(AppModel::GetCurrentCulture(), message.MainMessage, maxCount ? ToInt32(*maxCount) : 0);
}
VANTREL_HOOK(CompleteErrorMessage, &InsertMovingLimit)

}
