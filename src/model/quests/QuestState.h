#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class QuestCompletion;
class QuestDepositDiscount;
class SelectableBonusSlot;
class TournamentRoundData;
class UserEditGuard;
class UserPrize;
enum class PeriodicQuestGroupId : int32_t;

VANTREL_ENUM(QuestStateId, int32_t, New = 0, InProgress = 5, Completed = 9)

/// The player's progress in an open quest. The texts and goals, which are the same for all players, are in `Quest`.
class QuestState : public Object {
    VANTREL_OBJECT(QuestState)
    int32_t QuestId = 0;
    int32_t PrototypeId = 0;
    QuestStateId StateId{};
    DateTime TimeOpened;
    std::optional<DateTime> TimeWindowOpened;
    std::optional<DateTime> TimeStarted;
    std::optional<DateTime> TimeDeadline;
    List<Ref<QuestCompletion>> Completions;
    List<Ref<QuestDepositDiscount>> DiscountItems;
    Ref<UserPrize> Bonuses;
    Ref<UserPrize> AllianceBonuses;
    Ref<UserPrize> StaticBonuses;
    List<Ref<SelectableBonusSlot>> SelectableBonuses;
    bool IsWindowOpened = false;
    bool IsRead = false;
    int32_t ColorIndex = 0;
    std::optional<DateTime> HideUntil;
    std::optional<vantrel::PeriodicQuestGroupId> PeriodicQuestGroupId;
    Ref<TournamentRoundData> RoundData;
    std::optional<DateTime> LastStartedTime;  // when the client last asked the server to complete the quest
    int32_t Attempts = 0;  // how often the client has asked for this

    /// Returns the quest's first condition of one kind, such as `&QuestCompletion::ByTroops`. Returns null if there is
    /// none.
    template <class T>
    Ref<T> Find(Ref<T> QuestCompletion::* kind) const {
        if (Completions)
            for (const auto& completion : Completions)
                if (const auto& found = (*completion).*kind) return found;
        return nullptr;
    }

    void Update(UserEditGuard& user, const Ref<QuestState>& other);

private:
    void OnCompleted(UserEditGuard& user);
};

}
