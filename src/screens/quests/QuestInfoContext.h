#pragma once

#include "screens/forms/QuestStates.h"
#include "screens/profile/ViralitySharingContext.h"
#include "screens/quests/QuestItemContext.h"
#include "screens/troops/radar/RaidLocationContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Shows the description, progress and reward of a quest.
class QuestBodyContext : public RefreshableContext {
    VANTREL_OBJECT(QuestBodyContext)
public:
    StringProperty Text, IntroText, DescriptionText, Steps, ProgressText, Time;
    /// True if the quest has ended, successfully or not. A button then closes the quest and collects the reward.
    BoolProperty IsCompleted;
    Child<QuestIconContext> Icon;
    Child<QuestProgressContext> Progress;
    Child<ContextList<TrophyItemContext>> QuestReward;
    /// Label of the button that closes the quest and collects the reward.
    StringProperty RewardText;
    /// A text with the number of robberies that the player can still do. "" if the quest doesn't require robberies.
    StringProperty AvailableRobbery;
    /// Label of the button that opens the required troops, the battle report or the raid locations. "" if there is no
    /// button.
    StringProperty ButtonText;
    /// Raid locations where the player can do the quest.
    Child<ContextList<RaidLocationContext>> RaidLocations;

    void Set(const UserRef<QuestState>& quest, QuestType type);
    void OnGetRewardClick();
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    const char* ProgressKey(const QuestState& state) const;
    const char* ButtonKey(const QuestState& state) const;
    void OpenReport();

    UserRef<QuestState> _quest;
    QuestType _type{};
};

class QuestInfoContext : public FormContext<QuestInfoState> {
    VANTREL_OBJECT(QuestInfoContext)
public:
    Child<QuestBodyContext> Body;
    Child<QuestTransferContext> QuestTransfer;
    Child<ViralitySharingContext> Sharing{FormType::QuestsForm};  // the server has one switch for all quests
    BoolProperty ShowHideButton;

    void OnHideButtonClick();

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
