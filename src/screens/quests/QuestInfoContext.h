#pragma once

#include "screens/forms/QuestStates.h"
#include "screens/profile/ViralitySharingContext.h"
#include "screens/quests/QuestItemContext.h"
#include "screens/troops/radar/RaidLocationContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// What a quest is about, asks for and gives, and how far it is.
class QuestBodyContext : public RefreshableContext {
    VANTREL_OBJECT(QuestBodyContext)
public:
    StringProperty Text, IntroText, DescriptionText, Steps, ProgressText, Time;
    /// It can be closed.
    BoolProperty IsCompleted;
    Child<QuestIconContext> Icon;
    Child<QuestProgressContext> Progress;
    Child<ContextList<TrophyItemContext>> QuestReward;
    /// Of the button that closes it.
    StringProperty RewardText;
    /// How often the player can still rob somebody for it.
    StringProperty AvailableRobbery;
    /// Leads on from quests for locations and for troops; "" for others.
    StringProperty ButtonText;
    /// Where it can be done.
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

/// The screen of one quest.
class QuestInfoContext : public FormContext<QuestInfoState> {
    VANTREL_OBJECT(QuestInfoContext)
public:
    Child<QuestBodyContext> Body;
    Child<QuestTransferContext> QuestTransfer;
    Child<ViralitySharingContext> Sharing{FormType::QuestInfoForm};
    /// The player may put the quest away.
    BoolProperty ShowHideButton;

    void OnHideButtonClick();

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
