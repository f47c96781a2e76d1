#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierNotifications.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticData.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

namespace {

/// A tier has reached its next level. A tier is a group of troops that rise in level together.
class NEventTroopsTierUpgradeFinished : public NEvent {
public:
    NEventTroopsTierUpgradeFinished(int32_t tierId, const Ref<TroopsTierObjLevelInfo>& tier, DateTime time)
        : NEvent(time, tier), _tierId(tierId), _tier(tier) {}

protected:
    /// Raises the level of a tier. The player gets points to improve the troops of the tier. The experience that this
    /// level requires is used up. Also notifies the player, unless the player has finished the upgrade early. In this
    /// case, `BuyTroopsTierLevelBoostCmd` does this.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& construction = *_tier->ConstructionInfo;
        const auto type = StaticData::Current()->GetTroopsTier(_tierId);
        if (!construction.InstantFinish)
            user.Notifications().Enqueue(New<TroopsTierUpgradeFinishedNotification>(_tierId), Time());
        ++construction.Level;
        _tier->LastUpgradeTime = construction.ConstructionFinishTime;
        construction.Finish();
        construction.SetOriginalConstructionSeconds(std::nullopt);
        if (const auto level = type ? type->GetLevelInfo(construction.Level) : nullptr) {
            _tier->UnappliedPoints += level->UpgradePoints;
            user.TroopsLevels().AddBattleExperience(_tierId, -static_cast<double>(level->BattleExperienceRequired));
        }
        user.TroopsLevels().OnChanged.Enqueue();
    }

private:
    const int32_t _tierId;
    const Ref<TroopsTierObjLevelInfo> _tier;
};

}

/// Returns the event for the next upgrade of a tier that ends at `time` or earlier, or null if there is none. A tier is
/// a group of troops that rise in level together.
Ref<INEvent> EventSources::TroopsTiers(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->TroopsData;
    if (!data || !data->TiersLevelInfo || !Features()->TroopsLevels->Enabled) return nullptr;
    const auto tier = FindNextDueAndTime(user, data->TiersLevelInfo.Values(),
                                         &ConstructionObjInfo::FinishTimeOf<TroopsTierObjLevelInfo>, time);
    if (!tier) return nullptr;
    const auto entry = data->TiersLevelInfo.FirstOrDefault([&](const auto& each) { return each.Value == tier; });
    return New<NEventTroopsTierUpgradeFinished>(entry.Key, tier, time);
}

}
