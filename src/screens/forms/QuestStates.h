#pragma once

#include <optional>

#include "base/Object.h"
#include "base/Action.h"
#include "base/DateTime.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of quests.

namespace vantrel {

class QuestState;
class Resources;
enum class DailyQuestKind : int32_t;

/// Opens the screen with the daily quests.
class DailyQuestsFormState : public StateFor<FormType::DailyQuestsForm> {
public:
    DailyQuestKind QuestsKind{1};  // by default the daily quests

    DailyQuestsFormState() = default;
    explicit DailyQuestsFormState(DailyQuestKind kind) : QuestsKind(kind) {}
};

/// Parameters for opening `PopupType::GiftRewardPopup`, where the player collects a gift.
class GiftRewardPopupState : public Object {
public:
    UserRef<QuestState> QuestStateRef;
    explicit GiftRewardPopupState(const UserRef<QuestState>& quest) : QuestStateRef(quest) {}
};

/// Opens the screen of a quest.
class QuestInfoState : public StateFor<FormType::QuestInfoForm> {
public:
    UserRef<vantrel::QuestState> QuestState;
    explicit QuestInfoState(const UserRef<vantrel::QuestState>& quest) : QuestState(quest) {}
};

/// Opens the screen that shows one step of a story.
class SideMissionState : public StateFor<FormType::SideMissionForm> {
public:
    int32_t StoryId, StepId;
    bool DisplayFirstPage = true;
    SideMissionState(int32_t storyId, int32_t stepId) : StoryId(storyId), StepId(stepId) {}
};

/// Opens the screen with the daily, weekly and monthly quests.
class PeriodicQuestsFormState : public StateFor<FormType::PeriodicQuestsForm> {
public:
    std::optional<int32_t> QuestGroupId;

    PeriodicQuestsFormState() = default;
    explicit PeriodicQuestsFormState(int32_t questGroupId) : QuestGroupId(questGroupId) {}
};

/// Opens the popup that announces a completed daily, weekly or monthly quest.
class PeriodicQuestCompleteState : public StateFor<PopupType::PeriodicQuestCompletePopup> {
public:
    UserRef<vantrel::QuestState> QuestState;
    Action<> OnCloseCallback;
    PeriodicQuestCompleteState(const UserRef<vantrel::QuestState>& quest, Action<> onClose)
        : QuestState(quest), OnCloseCallback(std::move(onClose)) {}
};

/// Opens the popup that warns that the player's stores are too small for a reward.
class CapacityAlertState : public StateFor<PopupType::CapacityAlertPopup> {
public:
    Ref<const Resources> ResourcesWillLost;
    /// Called with true if the player takes the reward anyway, and with false if the player declines.
    Action<bool> SetChoice;
    /// The time until the reward expires, or null if it doesn't expire.
    std::optional<TimeSpan> RemainingTime;
    CapacityAlertState(const Ref<const Resources>& lost, Action<bool> onChoice, std::optional<TimeSpan> remainingTime)
        : ResourcesWillLost(lost), SetChoice(std::move(onChoice)), RemainingTime(remainingTime) {}
};

}
