#include "base/Exception.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

namespace {

/// An event that happens when one or more effects end.
class NEventEffectItemFinished : public NEvent {
public:
    using NEvent::NEvent;

protected:
    /// Ends the expired effects. Then updates everything that effects can change: the speed of work, the look of the
    /// base, the size of the bunker and the number of outposts. Also notifies the player which items have expired.
    void PostProcess(UserEditGuard& user, DateTime) override {
        const auto expiredItemIds = user.Effect().RemoveOrDeactivateOutdatedStates(Time());
        user.Effect().UpdateDependents(user, Time());
        user.Dragon().UpdateSelectedAbilities();  // the selection couldn't change while the effects were active
        user.Sector().TryDeactivateTempSkin(Time());
        user.Sector().TryEvictTroopsFromBunker(Time());
        user.ExternalBuildings().HideExcessBuildings(Time());

        for (const auto id : expiredItemIds)
            if (const auto item = StaticBlackMarketData::Find(id); item && item->EffectData)
                user.Notifications().Enqueue(New<EffectExpiredNotification>(item), Time());
    }
};

/// Happens when a periodic effect gives the player troops.
class NEventPeriodicEffectAction : public NEventOf<EffectItem> {
public:
    using NEventOf::NEventOf;

protected:
    /// Gives the player the troops that a periodic effect brings, and calculates when the effect brings troops again.
    void PostProcess(UserEditGuard& user, DateTime) override {
        auto& state = *Subject->ActiveState->PeriodicEffectActionState;
        const auto& action = state.ActionInfo->TroopsAction;
        if (action->ActionTypeId != TroopsActionTypeId::Give)
            throw Exception(Format("Invalid TroopsActionTypeId found UserId: {0}, Effect:{1}", user.Id(),
                                   JsonMain::ToJsonStr(Subject)));
        // Unload() adds the troops of a returning unit to the base. So create such a unit for the new troops.
        const auto payload = New<TroopsPayload>();
        payload->Order = TroopsOrderId::Return;
        payload->Troops = New<Troops>(*action->Troops);
        constexpr int64_t NoTarget = 0;
        const auto unit = user.Units().CreateUnit(user.Id(), NoTarget, MapObjectTypeId::UserOrLocation);
        unit->SetPayload(payload);
        user.Units().Unload(*unit);
        state.NextActionTime = Time() + state.ActionInfo->Period;
    }
};

/// Some effects give the player troops at regular times. Returns when this happens next. Returns an empty value if the
/// effect doesn't give troops, or if it ends before the next troops.
std::optional<DateTime> GetActionTime(const EffectItem& effect) {
    const auto action = effect.ActiveState ? effect.ActiveState->PeriodicEffectActionState : nullptr;
    // Ignore an action without troops. Also ignore a period of 0, because the action would repeat forever.
    const bool givesTroops = action && action->ActionInfo && action->ActionInfo->TroopsAction &&
                             action->ActionInfo->TroopsAction->Troops && action->ActionInfo->Period > TimeSpan();
    if (!givesTroops || action->NextActionTime > effect.ActiveState->Until) return std::nullopt;
    return action->NextActionTime;
}

std::optional<DateTime> GetEnd(const EffectItem& effect) {
    return effect.ActiveState ? std::optional(effect.ActiveState->Until) : std::nullopt;
}

}

/// Returns the event for the next effect that ends or gives the player troops at `time` or earlier. Returns null if
/// there is none.
Ref<INEvent> EventSources::Effects(UserEditGuard& user, DateTime time) {
    const auto effects = user.Effect().EffectItems();
    // FindNextDueAndTime() ignores effects that are due later than its last argument. If it finds an effect, it sets
    // the argument to the time when this effect is due.
    DateTime firstEnd = time, firstAction = time;
    const auto finishedEffect = FindNextDueAndTime(user, effects, &GetEnd, firstEnd);
    const auto effectWithAction = FindNextDueAndTime(user, effects, &GetActionTime, firstAction);
    // If both times are equal, the player gets the troops first. So an effect can still give troops at the moment of
    // its end.
    if (effectWithAction && (!finishedEffect || firstAction <= firstEnd))
        return New<NEventPeriodicEffectAction>(effectWithAction, firstAction);
    return finishedEffect ? New<NEventEffectItemFinished>(firstEnd) : nullptr;
}

}
