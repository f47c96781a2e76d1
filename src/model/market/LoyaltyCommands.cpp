#include "model/market/LoyaltyCommands.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/Register.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBonusData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(GiveLoyaltyProgramPrizeInput, Object, FIELD(Days, "d"))

VANTREL_TYPE(GiveLoyaltyProgramPrizeOutput, Object,
    FIELD(Resources, "r"),
    FIELD(BunkerUnit, "u"),
    FIELD(Experience, "e"),
    FIELD(SkillPoints, "s"),
    FIELD(UserBoughtItems, "b"),
    FIELD(MiningBoosts, "m"))

static Ref<const StaticLoyaltyProgramData> Program() { return StaticData::Current()->LoyaltyProgramData; }

GiveLoyaltyProgramPrizeCmd::GiveLoyaltyProgramPrizeCmd(const List<int32_t>& days)
    : UserEditCmd("LoyalityProgramManager.GiveLoyalityProgramPrize",
                  MakeInput<GiveLoyaltyProgramPrizeInput>([&](auto& input) { input.Days = days; })),
      _days(Program()->LoyaltyProgramDays.Where([&](const auto& day) { return days.Contains(day->Day); })) {}

void GiveLoyaltyProgramPrizeCmd::Validate(const UserReadGuard& user, const Input& input) {
    const auto hasPrize = [&](int32_t day) { return user.LoyaltyProgram().DayWithPrize(day); };
    for (const int32_t day : input->Days)
        if (day < 0 || day > Program()->MaxLoyaltyProgramDay) throw ArgumentOutOfRangeException("input");
    if (!input->Days.All(hasPrize) || !_days.All([](const auto& day) { return day->Prize != nullptr; }))
        throw ClientLogicException(ErrorCode::LoyaltyProgram_NoPrizeForSuchDay, "There is no prize for such day");
}

enum class DayPrize { Claimed, Available };

static void SetDayPrize(UserEditGuard& user, int32_t day, DayPrize state) {
    user.LoyaltyProgram().SetDayPrize(day, state == DayPrize::Available);
}

/// Gives the player the prizes of the loyalty program, before the server has answered. The program has a prize for each
/// day on which the player opens the game. `_days` contains the days whose prizes the player now claims.
void GiveLoyaltyProgramPrizeCmd::PreEdit(UserEditGuard& user, const Input&) {
    _prize = New<UserPrize>();
    for (const auto& day : _days) {
        SetDayPrize(user, day->Day, DayPrize::Claimed);
        AddUndo([day](UserEditGuard& user) { SetDayPrize(user, day->Day, DayPrize::Available); });
        _prize = _prize->Merge(day->Prize);
    }
    AddUndo([prize = _prize, state = user.Shop().GivePrize(*_prize)](UserEditGuard& user) {
        user.Shop().UndoGivePrize(*state, *prize);
    });
}

/// Corrects the player's items if the server has given other items than the client. `expectedItems` contains what the
/// client has already given the player before the answer. `givenItems` contains what the server has given. The keys are
/// the types of the items, and the values are their counts.
static void CorrectItems(BlackMarketWrapper& market, const Dictionary<int32_t, int32_t>& expectedItems,
                         const Dictionary<int32_t, int32_t>& givenItems) {
    auto missingCounts = givenItems ? givenItems.Clone() : Dictionary<int32_t, int32_t>::New();
    if (expectedItems)
        for (const auto& [typeId, count] : expectedItems) missingCounts.GetOrAdd(typeId) -= count;
    for (const auto& [typeId, count] : missingCounts) {
        if (count > 0) market.ApplyItems(typeId, count);
        if (count < 0) market.RemoveActiveItem(typeId, std::min(-count, market.GetItemsCount(typeId)));
    }
}

/// The client has already given the prize before the server has answered, but the server's prize can differ. Corrects
/// the troops, resources, skill points, items and boosts of the player.
void GiveLoyaltyProgramPrizeCmd::Edit(UserEditGuard& user, const Input&, const Output& output) {
    if (output->BunkerUnit) {  // the troops of a prize are in the bunker
        if (const auto unit = user.Units().FindInBunkerUnit())
            unit->Update(user, output->BunkerUnit);
        else
            user.Units().Add(output->BunkerUnit);
    }
    user.Resources().Add(*(output->Resources - _prize->Resources));
    if (const int32_t missingPoints = output->SkillPoints - _prize->SkillPoints)
        user.Skills().Edit().SkillPoints += missingPoints;
    CorrectItems(user.BlackMarket(), _prize->BlackMarketItems, output->UserBoughtItems);
    user.ConstructionData()->UpdateResourceMiningBoosts(output->MiningBoosts);  // contains old and new boosts
}

}
