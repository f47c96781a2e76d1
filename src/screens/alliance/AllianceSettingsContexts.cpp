#include "screens/alliance/AllianceSettingsContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceBonusCommands.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceSettingsCommands.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/SendAllianceMessageCmd.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "services/text/ProfanityManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AllianceMessageRecipientsContext, PopupContextBase, FIELD(Ranks), METHOD(OnWrite), METHOD(ClosePopup))
VANTREL_TYPE(AllianceBroadcastMessageContext, FormContextBase,
    FIELD(AllianceNote), FIELD(Messages), FIELD(TextMessageToSend), FIELD(AvailableMessageCount),
    FIELD(Recipients),    METHOD(OnSend))
VANTREL_TYPE(AllianceSettingsContext, FormContextBase,
    FIELD(DescriptionText), FIELD(RequiredLevel), FIELD(MinLevelValue), FIELD(MaxLevelValue), FIELD(Languages),
    FIELD(MembersCurrentCount), FIELD(MembersMaxCurrent), FIELD(AcademyPlacesAvailable), FIELD(ShowIncreaseButton),
    METHOD(SaveSettings), METHOD(IncreaseMembersCapacity), METHOD(SetMembersCredentials))

using Rank = AllianceMemberRankId;

void AllianceMessageRecipientsContext::SetUp() {
    auto items = List<RankListItemContext::Params>::New();
    for (const auto rank : RankListItemContext::GetAll())
        if (rank != Rank::Leader)
            items.Add({rank, /*IsSelected=*/true, {this, &AllianceMessageRecipientsContext::Toggle}});
    Ranks->Set(items);
}

void AllianceMessageRecipientsContext::Toggle(Rank rank) {
    if (rank == Rank::Deputy) return;  // deputies always receive the message
    for (int32_t i = 0; i < Ranks->Count(); ++i)
        if (const auto item = (*Ranks)[i]; item->Rank() == rank) item->IsSelected.Set(!item->IsSelected);
}

void AllianceMessageRecipientsContext::OnWrite() {
    auto ranks = List<Rank>::New();
    for (int32_t i = 0; i < Ranks->Count(); ++i)
        if (const auto item = (*Ranks)[i]; item->IsSelected) ranks.Add(item->Rank());
    ClosePopup();
    AppViewModel::Forms()->Open(New<AllianceBroadcastMessageState>(ranks));
}

static constexpr const char* DraftPlace = "alliance";

void AllianceBroadcastMessageContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-allianceBroadcastMessage-formTitle");
    TextMessageToSend.Open(DraftPlace);
    Recipients.Set(String::Join(", ", CurrentState->RankIds.Select(&AllianceInfoHelper::GetRankName)));
}

void AllianceBroadcastMessageContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Messages().OnMessagesChanged);
}

void AllianceBroadcastMessageContext::Refresh(const UserReadGuard& user) {
    if (AllianceInfoHelper::LeaveUnlessMember(user)) return;
    AllianceNote->Set(user, *user.Alliance().UserAllianceId());
    const auto sent = user.Messages().Repository().Messages().Where([&](const auto& message) {
        return message->Body->TypeId == MessageTypeId::AllianceGlobalMessage && message->Body->UserIdFrom == user.Id();
    }).OrderByDescending([](const auto& message) { return message->Body->Time; });
    Messages->Set(sent);
    for (const auto& message : sent) TextMessageToSend.OnListed(message->Body->Text, message->Body->Time);
    AvailableMessageCount.Set(AllianceInfoHelper::GetMessagesLeft(user));
}

/// Returns true if another member of the alliance has one of these ranks.
static bool HasRecipients(const UserReadGuard& user, const List<Rank>& ranks) {
    return user.Alliance().Membership().Members().Any(
        [&](const auto& member) { return member->UserId != user.Id() && ranks.Contains(member->RankId); });
}

/// Sends the message to all members with the selected ranks. The player can send only a few of these messages per day.
void AllianceBroadcastMessageContext::OnSend() {
    const auto text = TextMessageToSend.Value().Trim();
    if (text == "") return;
    if (AvailableMessageCount <= 0) return ShowMessage("forms-allianceMembersForm-globalMessagesAmountInsufficient");
    if (!HasRecipients(AppModel::ReadUser(), CurrentState->RankIds))
        return ShowMessage("forms-allianceBroadcastMessage-noRecipients");
    const auto cmd = New<SendAllianceMessageCmd>(text, CurrentState->RankIds);
    // The client keeps an unsent text as a draft. Delete it after the message was sent. If the player has written more
    // in the meantime, only delete the part that was sent.
    const auto deleteDraft = [sent = TextMessageToSend.Value()] { DraftProperty::OnSent(DraftPlace, sent); };
    cmd->IfOk(deleteDraft);
    TextMessageToSend.OnSending();
    Do(cmd, [this] {
        MarkAsDirty();
        ShowMessage("forms-allianceBroadcastMessage-sent");
    });
}

/// Returns the languages that the alliance can select. The game has several variants of Chinese and Japanese, but the
/// list contains only one variant of each. This is the alliance's `current` language if possible, or otherwise the
/// first variant.
static List<Language> GetLanguages(Language current) {
    auto languages = List<Language>::New();
    for (const auto language : AppModel::Settings().GetEnabledLanguages()) {
        const auto isSpokenAlike = [spoken = LanguageHelper::Spoken(language)](Language other) {
            return LanguageHelper::Spoken(other) == spoken;
        };
        const bool isVariantOfCurrent = isSpokenAlike(current);
        const bool isAdded = isVariantOfCurrent ? language == current : !languages.Any(isSpokenAlike);
        if (isAdded) languages.Add(language);
    }
    return languages;
}

/// Fills the input fields with the current settings of the alliance.
void AllianceSettingsContext::Initialize(const UserReadGuard& user) {
    const auto& configuration = *StaticData::Current()->AllianceData;
    TitleText.SetLocalizedValue("forms-allianceSettingsForm-formTitle");
    MinLevelValue.Set(configuration.MinimumMemberLevel);
    constexpr int32_t HighestRequiredLevel = 100;
    MaxLevelValue.Set(HighestRequiredLevel);
    const auto& alliance = user.Alliance();
    if (!alliance.HasAlliance()) return;
    const auto appearance = alliance.Appearance();
    DescriptionText.Set(appearance && !appearance->ExtendedDescription.IsNull() ? appearance->ExtendedDescription
                                                                                : String(""));
    RequiredLevel.Set(std::max(MinLevelValue.Value(), alliance.Membership().RequiredMemberLevel().value_or(0)));
    const auto currentLanguage = alliance.Membership().Language();
    Languages->Set(GetLanguages(currentLanguage).Select([](Language language) {
        return DropDownContext::Item{LanguageHelper::LocalizedName(language), static_cast<int32_t>(language)};
    }),
                   static_cast<int32_t>(currentLanguage));
    // If the alliance has no language, the list has selected its first item. Undo this, so that saving changes the
    // language only if the player chooses one.
    Languages->SetIndex(static_cast<int32_t>(currentLanguage));
    if (currentLanguage == Language::None) Languages->CurrentValue.Set("");
}

void AllianceSettingsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Alliance().OnChanged); }

/// Shows how many members the alliance has and can have. New members (`Trainee`) aren't included, because the academy
/// has its own places for them.
void AllianceSettingsContext::Refresh(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    if (AllianceInfoHelper::LeaveUnlessMember(user) || !alliance.HasAlliance()) return;
    const auto& membership = alliance.Membership();
    MembersCurrentCount.Set(
        membership.Members().Count([](const auto& member) { return member->RankId != Rank::Trainee; }));
    MembersMaxCurrent.Set(membership.MembersLimit());
    AcademyPlacesAvailable.Set(alliance.Academy() ? alliance.Academy()->CurrentCapacity : 0);
    const auto& extensions = StaticData::Current()->AllianceData->AllianceExtensions;
    ShowIncreaseButton.Set(
        extensions && extensions.Any([&](const auto& each) { return each->MembersLimit > membership.MembersLimit(); }));
}

/// Replaces several spaces in a row by a single space, and several line breaks in a row by a single line break.
static String RemoveRepeatedBlanks(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        // On some systems, a line break consists of two characters, "\r\n". In "\r\n\r\n", neither character follows
        // itself. So compare pairs of characters there.
        const bool startsWithLongBreaks = text.starts_with("\r\n\r\n");
        const auto character = text.substr(0, startsWithLongBreaks ? 2 : 1);
        const bool isBlank = character == " " || character.ends_with('\n');
        result += character;
        text.remove_prefix(character.size());
        while (isBlank && text.starts_with(character)) text.remove_prefix(character.size());  // skip the repetitions
    }
    return result;
}

/// Returns a copy of the data of the alliance's academy, where new members start. If the alliance doesn't have such
/// data yet, returns new data with an open academy.
static Ref<AllianceAcademyData> CopyOrCreateAcademy(const UserReadGuard& user) {
    if (const auto academy = user.Alliance().Academy()) return academy->Clone();
    const auto academy = New<AllianceAcademyData>();
    academy->AcademyEnabled = true;
    academy->AcademyWasEverEnabled = true;
    return academy;
}

/// Saves the settings and returns to the previous screen. Refuses a description with offensive words.
void AllianceSettingsContext::SaveSettings() {
    const auto description = RemoveRepeatedBlanks(DescriptionText.Value().ViewOrEmpty());
    if (!ProfanityManager::Check(description))
        return ShowMessage("forms-allianceSettings-alert-profanityWordsInDescription");
    const auto academy = CopyOrCreateAcademy(AppModel::ReadUser());
    const auto language = static_cast<Language>(Languages->Index());
    // Alliances have a short and a long description. This screen edits only the long one, and empties the short one.
    const String shortDescription = "";
    // The command ignores this value and keeps the current setting, because `shortDescription` isn't null.
    Do(New<UpdateAllianceSettingsCmd>(shortDescription, description, RequiredLevel, /*newMembersEnabled=*/false,
                                      language, academy),
       [] { AppViewModel::Forms()->OpenPrevious(); });
}

/// Buys the next larger limit for the number of members.
void AllianceSettingsContext::IncreaseMembersCapacity() {
    const auto user = AppModel::ReadUser();
    const int32_t limit = user.Alliance().Membership().MembersLimit();
    const auto extension = StaticData::Current()->AllianceData->AllianceExtensions.FirstOrDefault(
        [&](const auto& each) { return each->MembersLimit > limit; });
    if (!extension) return;
    MiniBankHelper::ValidatePurchase(
        {.Price = extension->Price->Clone(),
         .OnOkCallback = DoLater(New<AllianceExtendCmd>(user.Alliance().Id(), extension)->IfOk([] {
             ShowMessage("popup-messageBox-allianceMemenbersCapacityIncreased");
         })),
         .DescriptionText =
             Localized("popup-purchaseConformation-increaseMembersCapacityInfoText", extension->MembersLimit),
         .ForceConfirmGoldMoney = true});
}

void AllianceSettingsContext::SetMembersCredentials() {
    AppViewModel::Forms()->Open(FormType::RankPermissionsListForm);
}
}
