#include "base/Exception.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"

namespace vantrel {

namespace {

/// Removes expired effects and recalculates everything that depends on effects.
class NEventEffectItemFinished : public NEvent {
public:
    using NEvent::NEvent;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        const auto expired = user.Effect().RemoveOrDeactivateOutdatedStates(Time());
        user.Effect().UpdateDependents(user, Time());
        user.Dragon().UpdateSelectedAbilities();
        user.Sector().TryDeactivateTempSkin(Time());
        user.Sector().TryEvictTroopsFromBunker();
        user.ExternalBuildings().HideExcessBuildings(Time());

        for (const auto id : expired)
            if (const auto item = StaticBlackMarketData::Find(id); item && item->EffectData)
                user.Notifications().Enqueue(New<EffectExpiredNotification>(item), Time());
    }
};

/// Gives the player the troops that a periodic effect grants.
class NEventPeriodicEffectAction : public NEventOf<EffectItem> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& state = *Subject->ActiveState->PeriodicEffectActionState;
        const auto& action = state.ActionInfo->TroopsAction;
        if (action->ActionTypeId != TroopsActionTypeId::Give)
            throw Exception(Format("Invalid TroopsActionTypeId found UserId: {0}, Effect:{1}", user.Id(),
                                   JsonMain::ToJsonStr(Subject)));
        // The troops arrive like troops that return home with a unit.
        const auto payload = New<TroopsPayload>();
        payload->Order = TroopsOrderId::Return;
        payload->Troops = New<Troops>(*action->Troops);
        const auto unit = user.Units().CreateUnit(user.Id(), 0, MapObjectTypeId::UserOrLocation);
        unit->SetPayload(payload);
        user.Units().Unload(*unit);
        state.NextActionTime = Time() + state.ActionInfo->Period;
    }
};

/// Returns when the effect gives troops the next time, or an empty value if it doesn't give any.
std::optional<DateTime> GetActionTime(const EffectItem& effect) {
    const auto action = effect.ActiveState ? effect.ActiveState->PeriodicEffectActionState : nullptr;
    // An action without troops or with a period of 0 would repeat forever, so it is ignored.
    const bool gives = action && action->ActionInfo && action->ActionInfo->TroopsAction &&
                       action->ActionInfo->TroopsAction->Troops && action->ActionInfo->Period > TimeSpan();
    return gives && action->NextActionTime <= effect.ActiveState->Until ? std::optional(action->NextActionTime)
                                                                        : std::nullopt;
}

std::optional<DateTime> GetEnd(const EffectItem& effect) {
    return effect.ActiveState ? std::optional(effect.ActiveState->Until) : std::nullopt;
}

}

/// Returns the next end of an effect, or the next time when an effect gives something. Returns null if nothing happens
/// until `time`.
Ref<INEvent> EventSources::Effects(UserEditGuard& user, DateTime time) {
    const auto effects = user.Effect().EffectItems();
    DateTime firstEnd = time;
    const auto finishedEffect = FindNextDue(user, effects, &GetEnd, firstEnd);
    // If an effect's last action and its end are due at the same time, the action comes first.
    if (const auto effectWithAction = FindNextDue(user, effects, &GetActionTime, time);
        effectWithAction && (!finishedEffect || time <= firstEnd))
        return New<NEventPeriodicEffectAction>(effectWithAction, time);
    return finishedEffect ? New<NEventEffectItemFinished>(firstEnd) : nullptr;
}

}
