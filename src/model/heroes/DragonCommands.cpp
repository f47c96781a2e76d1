#include "model/heroes/DragonCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/Hit.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(DragonRenameInput, Object, FIELD(Name, "n"))

VANTREL_TYPE(DragonRefreshMonsterOutput, Object,
    FIELD(Hits, "s"),
    FIELD(HitsRefreshTime, "j"),
    FIELD(MonsterId, "m"))

DragonRenameCmd::DragonRenameCmd(const String& name)
    : UserEditCmd("RenameDragon", MakeInput<DragonRenameInput>([&](auto& input) { input.Name = name; })),
      _payment(FirebaseItemCategory::RenameDragon) {}

/// Checks the dragon's new name and the price. The first name is free.
void DragonRenameCmd::Validate(const UserReadGuard& user, const Ref<DragonRenameInput>& input) {
    if (String::IsNullOrEmpty(input->Name))
        throw ClientLogicException(ErrorCode::Dragon_InvalidName, "Invalid dragon name");
    if (user.Dragon().Data().RenameCount > 0)
        _payment.Require(user, Resources::FromGoldMoney(Features()->Dragon->RenamePrice),
                         "Not enough money to rename dragon");
}

/// Changes the dragon's name and takes the payment before the server has answered. Counts the names in `RenameCount`,
/// because only the first one is free.
void DragonRenameCmd::PreEdit(UserEditGuard& user, const Ref<DragonRenameInput>& input) {
    const auto rename = [](UserEditGuard& user, const String& name, int32_t countChange) {
        user.Dragon().Edit().DragonName = name;
        user.Dragon().Edit().RenameCount += countChange;
        user.Dragon().OnChanged.Enqueue();
    };
    AddUndo([rename, name = user.Dragon().Data().DragonName](UserEditGuard& user) { rename(user, name, -1); });
    rename(user, input->Name, 1);
    AddUndo(_payment.Pay(user));
}

DragonBuyHitsCmd::DragonBuyHitsCmd() : UserEditCmd("Dragon.BuyHits"), _payment(FirebaseItemCategory::DragonHits) {}

/// The player's dragon fights a monster. When the dragon has used all its hits, it must wait some hours for new ones.
/// Checks if the player can buy new hits instead. This is possible only when the dragon has no hits left.
void DragonBuyHitsCmd::Validate(const UserReadGuard& user) {
    if (user.Dragon().Data().HitsCount > 0)
        throw ClientLogicException(ErrorCode::Dragon_CannotBuyHits,
                                   // This Cyrillic letter isn't a mistake. The server's text contains it too.
                                   "User \u0441an not buy hits while he has them more than 0");
    _payment.Require(user, Resources::FromGoldMoney(Features()->Dragon->HitsRefreshPrice),
                     "Not enough resources to buy hits");
}

/// Takes the payment and gives the dragon all its hits again, before the server has answered.
void DragonBuyHitsCmd::PreEdit(UserEditGuard& user) {
    const auto setHits = [](UserEditGuard& user, int32_t count, std::optional<DateTime> refreshTime) {
        user.Dragon().Edit().HitsCount = count;
        user.Dragon().Edit().HitsRefreshTime = refreshTime;
        user.Dragon().OnChanged.Enqueue();
    };
    const auto& data = user.Dragon().Edit();
    AddUndo([setHits, count = data.HitsCount, time = data.HitsRefreshTime](UserEditGuard& user) {
        setHits(user, count, time);
    });
    setHits(user, Features()->Dragon->MaxHits, std::nullopt);
    AddUndo(_payment.Pay(user));
}

/// A dragon that has used all its hits must wait some hours until it gets new ones. Starts this waiting time if it
/// hasn't started yet. If it is over, gives the dragon all its hits again. Does nothing if the dragon has hits left.
static void RefreshHits(UserEditGuard& user, DateTime now) {
    auto& data = user.Dragon().Edit();
    if (data.HitsCount > 0) return;
    if (!data.HitsRefreshTime) data.HitsRefreshTime = now + user.Dragon().GetHitsRefreshPeriod();
    if (*data.HitsRefreshTime > user.Normalization().Time()) return;
    data.HitsCount = Features()->Dragon->MaxHits;
    data.HitsRefreshTime.reset();
}

/// Called when the dragon has killed the monster. Gives the player the reward in dragon points, and prepares the next
/// fight. Returns the reward, because an undo must subtract it from the points of the tournaments.
static double FinishFight(UserEditGuard& user, DateTime now) {
    auto& data = user.Dragon().Edit();
    const double reward = user.Dragon().BattleRewardPoints();
    data.DragonPoints += reward;
    user.GlobalEvents().DragonMonsterHit(reward);  // tournaments count these points too
    // The effect `DragonPoints` gives the next monster more health. The player then gets more dragon points for it,
    // because the reward depends on the health.
    const double bonusPercent = user.Effect().GetPowerEffect(EffectTypeId::DragonPoints);
    data.MonsterMaxHealth = (bonusPercent / 100 + 1) * Features()->Dragon->MonsterMaxHealth;
    data.LastRefreshTime = now;
    ++data.TodayFightsCount;
    return reward;
}

/// Gives the dragon new hits if its waiting time is over. If the monster is dead, finishes the fight. The server's
/// answer contains the new monster.
void DragonRefreshMonsterCmd::PreEdit(UserEditGuard& user) {
    const DateTime now = AppModel::ServerTime().UtcNow();
    auto& dragon = user.Dragon();
    auto& data = dragon.Edit();
    const auto oldData = New<UserDragonData>(data);
    RefreshHits(user, now);
    // The number of fights per day is limited, so the count starts again on a new day.
    if (data.LastRefreshTime && data.LastRefreshTime->Date() != now.Date()) data.TodayFightsCount = 0;
    // The server prepares a list of hits for each monster. The monster is dead when the dragon has used all of them. If
    // there is no list, the dragon has nothing to hit, so the next monster is needed too.
    const bool isKilled = !data.MonsterHitsList || data.MonsterHitsList.All(&Hit::Used);
    if (isKilled && data.TodayFightsCount < Features()->Dragon->MaxFightsPerDay) {
        const double reward = FinishFight(user, now);
        AddUndo([reward](UserEditGuard& user) { user.GlobalEvents().DragonMonsterHit(-reward); });
    }
    // The player can go on hitting the monster before the server answers. Each hit changes `DragonPoints` and
    // `HitsCount`. An undo of this command must not undo these hits too. So it doesn't restore the old values of these
    // two members, but subtracts what this command has added. All other members get their old values back.
    AddUndo([oldData, points = data.DragonPoints - oldData->DragonPoints,
            hits = data.HitsCount - oldData->HitsCount](UserEditGuard& user) {
        auto& data = user.Dragon().Edit();
        data.DragonPoints -= points;
        data.HitsCount -= hits;
        data.HitsRefreshTime = oldData->HitsRefreshTime;
        data.MonsterMaxHealth = oldData->MonsterMaxHealth;
        data.LastRefreshTime = oldData->LastRefreshTime;
        data.TodayFightsCount = oldData->TodayFightsCount;
        user.Dragon().OnChanged.Enqueue();
    });
    dragon.OnChanged.Enqueue();
}

void DragonRefreshMonsterCmd::Edit(UserEditGuard& user, const Ref<DragonRefreshMonsterOutput>& output) {
    auto& data = user.Dragon().Edit();
    if (output->Hits) data.MonsterHitsList = output->Hits;
    data.MonsterId = output->MonsterId;
    data.HitsRefreshTime = output->HitsRefreshTime;
    user.Dragon().OnChanged.Enqueue();
}

}
