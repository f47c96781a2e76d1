/*
 * Handles kits of lost troops whose time has run out. EventSources::Resurrection() searches for a
 * due kit and wraps it in an event. When that event is processed, it either gives the kit a second
 * period as `Paid` or removes it through ResurrectionWrapper::Remove(), and then raises
 * OnLossesChanged in both cases.
 */
#include "model/heroes/ResurrectionWrapper.h"

#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticResurrectionData.h"
#include "model/heroes/UserResurrectionData.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/UserGameData.h"
#include "model/sector/LossesType.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/SectorSettings.h"

namespace vantrel {

namespace {

/// Lost troops can't be brought back any more, or only for money.
class NEventResurrectionKitExpired : public NEvent {
public:
    NEventResurrectionKitExpired(const Ref<ResurrectionKit>& kit, DateTime time)
        : NEvent(time, {kit, kit->ExpirationDate, static_cast<int64_t>(kit->LossesType)}), _kit(kit) {}

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override {
        // Only a `Free` kit can be prolonged. It becomes `Paid` here, so its next expiry takes the
        // other branch and removes it.
        if (_kit->LossesType == LossesType::Free &&
            AppModel::Settings().Features()->Hospital->MoveFreeToPaidOnLossesExpire) {
            _kit->LossesType = LossesType::Paid;
            // The new period counts from the time of processing, not from the old expiry date: day
            // 10 with a limit of 3 days gives day 13.
            _kit->ExpirationDate =
                fromTime.AddDays(StaticData::Current()->ResurrectionData->TroopsResurrectionDaysLimit);
        } else {
            user.Resurrection().Remove(_kit);
        }
        user.Resurrection().OnLossesChanged.Enqueue();
    }

private:
    // The same object as in the player's list, so PostProcess() changes the stored kit directly.
    const Ref<ResurrectionKit> _kit;
};

}

Ref<INEvent> EventSources::Resurrection(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->ResurrectionData;
    if (!data || time == DateTime()) return nullptr;
    DateTime due(time.Ticks() - 1);  // one that expires right now is still there
    const auto kit = FindNextDue(user, data->ResurrectionKits, &ResurrectionKit::ExpirationDate, due);
    return kit ? New<NEventResurrectionKitExpired>(kit, time) : nullptr;
}

// A missing record or list counts as not found. Doesn't raise OnLossesChanged, which is left to
// the caller, as in PostProcess().
bool ResurrectionWrapper::Remove(const Ref<ResurrectionKit>& kit) {
    const auto& data = GameData().ResurrectionData;
    return data && data->ResurrectionKits && data->ResurrectionKits.Remove(kit);
}

}
