#include "model/quests/QuestState.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/UserPrize.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestDepositDiscount.h"
#include "model/quests/SelectableBonusSlot.h"
#include "model/quests/TournamentRoundData.h"

namespace vantrel {

VANTREL_TYPE(QuestState, Object, "Assets.Core.Model.Gameplay.Quests.QuestState",
    FIELD(QuestId, "l"),
    FIELD(PrototypeId, "i"),
    FIELD(StateId, "s"),
    FIELD(TimeOpened, "a"),
    FIELD(TimeWindowOpened, "z"),
    FIELD(TimeStarted, "t"),
    FIELD(TimeDeadline, "d"),
    FIELD(Completions, "c"),
    FIELD(DiscountItems, "di"),
    FIELD(Bonuses, "b"),
    FIELD(AllianceBonuses, "ab"),
    FIELD(StaticBonuses, "lab"),
    FIELD(SelectableBonuses, "sb"),
    FIELD(IsWindowOpened, "w"),
    FIELD(IsRead, "r"),
    FIELD(ColorIndex, "ci"),
    FIELD(HideUntil, "m"),
    FIELD(PeriodicQuestGroupId, "pg"),
    FIELD(RoundData, "rd"),
    HIDDEN(LastStartedTime),
    HIDDEN(Attempts))

}
