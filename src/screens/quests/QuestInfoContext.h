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
    /// True if the quest has ended, with or without success. The player can then close the quest, which also collects
    /// the reward.
    BoolProperty IsCompleted;
    Child<QuestIconContext> Icon;
    Child<QuestProgressContext> Progress;
    Child<ContextList<TrophyItemContext>> QuestReward;
    /// Label of the button that closes the quest.
    StringProperty RewardText;
    /// The number of robberies that the player can still do for this quest.
    StringProperty AvailableRobbery;
    /// Label of a button for quests about locations and troops. "" for other quests.
    StringProperty ButtonText;
    /// Locations where the quest can be done.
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

/// The screen of a quest.
class QuestInfoContext : public FormContext<QuestInfoState> {
    VANTREL_OBJECT(QuestInfoContext)
public:
    Child<QuestBodyContext> Body;
    Child<QuestTransferContext> QuestTransfer;
    Child<ViralitySharingContext> Sharing{FormType::QuestInfoForm};
    /// True if the player may hide the quest.
    BoolProperty ShowHideButton;

    void OnHideButtonClick();

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
