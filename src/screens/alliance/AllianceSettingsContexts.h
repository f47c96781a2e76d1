#pragma once

#include "screens/alliance/ChangeRankContext.h"
#include "screens/controls/AllianceNoteContext.h"
#include "screens/controls/Drafts.h"
#include "screens/controls/InputControls.h"
#include "screens/mail/MailDialogContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// Lets the player select the ranks that will receive a message. Then opens the screen for writing it.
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

/// The screen for writing a message to all members with the selected ranks. The number of these messages per day is
/// limited.
class AllianceBroadcastMessageContext : public FormContext<AllianceBroadcastMessageState> {
    VANTREL_OBJECT(AllianceBroadcastMessageContext)
public:
    Child<AllianceNoteContext> AllianceNote;
    /// Messages that the player has sent. The latest one is first.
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

/// The screen with the settings of an alliance, such as its description and the required level of members.
class AllianceSettingsContext : public FormContextBase {
    VANTREL_OBJECT(AllianceSettingsContext)
public:
    StringProperty DescriptionText{""};
    IntProperty RequiredLevel{1}, MinLevelValue, MaxLevelValue;
    Child<DropDownContext> Languages;
    IntProperty MembersCurrentCount, MembersMaxCurrent, AcademyPlacesAvailable;
    /// True if the alliance can buy places for more members.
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
