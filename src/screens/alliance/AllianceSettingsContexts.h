#pragma once

#include "screens/alliance/ChangeRankContext.h"
#include "screens/controls/AllianceNoteContext.h"
#include "screens/controls/Drafts.h"
#include "screens/controls/InputControls.h"
#include "screens/mail/MailDialogContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// Chooses the ranks that a message goes to, and leads on to it.
class AllianceMessageRecipientsContext : public PopupContextBase {
    VANTREL_OBJECT(AllianceMessageRecipientsContext)
public:
    Child<ContextList<RankListItemContext>> Ranks;

    void OnWrite();

protected:
    void SetUp() override;

private:
    void Toggle(AllianceMemberRankId rank);
};

/// A message to all members of some ranks. There are few a day.
class AllianceBroadcastMessageContext : public FormContext<AllianceBroadcastMessageState> {
    VANTREL_OBJECT(AllianceBroadcastMessageContext)
public:
    Child<AllianceNoteContext> AllianceNote;
    /// Those that the player has sent, the latest first.
    Child<ContextList<MessageListItem>> Messages;
    DraftProperty TextMessageToSend;
    IntProperty AvailableMessageCount;
    StringProperty Recipients;

    void OnSend();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// What the alliance tells of itself and whom it takes.
class AllianceSettingsContext : public FormContextBase {
    VANTREL_OBJECT(AllianceSettingsContext)
public:
    StringProperty DescriptionText{""};
    IntProperty RequiredLevel{1}, MinLevelValue, MaxLevelValue;
    Child<DropDownContext> Languages;
    IntProperty MembersCurrentCount, MembersMaxCurrent, AcademyPlacesAvailable;
    /// The alliance can still pay for more members.
    BoolProperty ShowIncreaseButton;

    void SaveSettings();
    void IncreaseMembersCapacity();
    void SetMembersCredentials();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
