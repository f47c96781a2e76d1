#include "model/sector/ProfileCommands.h"

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Utf16.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(SetCountryCodeInput, Object,
    FIELD(Code, "c"))

VANTREL_TYPE(SetSectorNameForItemInput, Object,
    FIELD(Name, "n"),
    FIELD(BuyBlackMarketItem, "b"))

VANTREL_TYPE(SetAvatarInput, Object,
    FIELD(AvatarId, "a"),
    FIELD(BuyBlackMarketItem, "b"))

VANTREL_TYPE(CheckUserNameNotTakenOutput, Object,
    FIELD(InvalidName, "i"),
    FIELD(Taken, "t"),
    FIELD(AlternativeNames, "a"))

// The maximum lengths of a player's name, in UTF-16 code units. A new player chooses a name for free, with up to
// `LongestName` units. To change it later, the player uses an item, and `LongestNameForItem` applies. The server has
// the same limits.
static constexpr int32_t LongestName = 28;
static constexpr int32_t LongestNameForItem = 15;
static constexpr const char* NoItem = "User dont have item to rename sector";

SetCountryCodeCmd::SetCountryCodeCmd(const String& code)
    : UserEditCmd("SetCountryCode", MakeInput<SetCountryCodeInput>([&](auto& input) { input.Code = code; })) {}

/// Checks if the chosen flag exists. The flags belong to countries. The player can also choose no flag, which is null.
void SetCountryCodeCmd::Validate(const UserReadGuard&, const Ref<SetCountryCodeInput>& input) {
    const auto configuration = StaticData::Current();
    const auto& countries = configuration->CountryInfosData;
    if (countries.IsNullOrEmpty()) throw ClientLogicException("Feature is disabled");
    if (input->Code.IsNull()) return;
    const auto country = countries.FirstOrDefault(
        [&](const auto& each) { return String::EqualsIgnoreCase(each->Code, input->Code); });
    if (!country) throw ClientLogicException("Country with this code does not exist");
    _code = country->Code;
}

void SetCountryCodeCmd::PreEdit(UserEditGuard& user, const Ref<SetCountryCodeInput>&) {
    AddUndo(Change(user, user.Sector().CountryCode(), _code,
                  [](UserEditGuard& user, const String& code) { user.Sector().SetCountryCode(code); }));
}

SetSectorNameCmd::SetSectorNameCmd(const String& name) : UserEditCmd("SetSectorName", name) {
    EventCategory = vantrel::EventCategory::Profile;
}

void SetSectorNameCmd::Validate(const UserReadGuard&, const String& name) {
    if (String::IsNullOrEmpty(name)) throw ClientLogicException(ErrorCode::Sector_InvalidName, "Invalid sector name");
}

/// Changes the name and returns the undo step.
static UndoStep SetName(UserEditGuard& user, const String& name) {
    return Change(user, user.Sector().Name(), name,
                  [](UserEditGuard& user, const String& name) { user.Sector().SetName(name); });
}

void SetSectorNameCmd::PreEdit(UserEditGuard& user, const String& name) {
    AddUndo(SetName(user, Utf16::Cut(name, LongestName)));
}

SetSectorNameForItemCmd::SetSectorNameForItemCmd(const String& name, bool buyItem)
    : UserEditCmd("SetSectorNameForItem", MakeInput<SetSectorNameForItemInput>([&](auto& input) {
                      input.Name = name;
                      input.BuyBlackMarketItem = buyItem;
                  })),
      _payment(BlackMarketItemId::ItemRenameSector, buyItem, FirebaseItemCategory::SectorName) {
    EventCategory = vantrel::EventCategory::Profile;
}

void SetSectorNameForItemCmd::Validate(const UserReadGuard& user, const Ref<SetSectorNameForItemInput>& input) {
    _payment.Require(user, ErrorCode::Sector_NoItemToRenameSector, NoItem);
    const auto& name = input->Name;
    if (String::IsNullOrEmpty(name) || Utf16::Length(name) > LongestNameForItem || name.Contains("#") ||
        name.Contains("№"))
        throw ClientLogicException(ErrorCode::Sector_InvalidName, "Invalid sector name");
}

void SetSectorNameForItemCmd::PreEdit(UserEditGuard& user, const Ref<SetSectorNameForItemInput>&) {
    AddUndo(_payment.Pay(user));
    AddUndo(SetName(user, Localizer::SafeLocalize("userInfo-updatingNick")));
}

void SetSectorNameForItemCmd::Edit(UserEditGuard& user, const Ref<SetSectorNameForItemInput>& input) {
    SetName(user, input->Name);
    user.Notifications().Enqueue(New<NickChangedNotification>());
}
void SetSectorNameForItemCmd::Finish(UserEditGuard&, const Ref<SetSectorNameForItemInput>&) { _payment.Report(); }

SetAvatarCmd::SetAvatarCmd(const String& avatar, bool buyItem)
    : UserEditCmd("SetAvatar", MakeInput<SetAvatarInput>([&](auto& input) {
                      input.AvatarId = avatar;
                      input.BuyBlackMarketItem = buyItem;
                  })),
      _payment(BlackMarketItemId::ItemSetAvatar, buyItem, FirebaseItemCategory::SetAvatar) {
    EventCategory = vantrel::EventCategory::Profile;
}

/// Checks if the player can choose this avatar. A change of the avatar uses up an item. If the player has no such item,
/// the command can also buy it. Renaming uses up an item too. A missing item for the avatar has the error code of a
/// missing item for renaming, because there is no separate code.
void SetAvatarCmd::Validate(const UserReadGuard& user, const Ref<SetAvatarInput>& input) {
    const ClientLogicException invalid(ErrorCode::Sector_InvalidAvatarId, "Invalid avatar");
    int32_t index = 0;
    if (!TryParse(input->AvatarId.ViewOrEmpty(), index)) throw invalid;
    const auto configuration = StaticData::Current();
    const auto& avatars = configuration->AvatarInfosData;
    if (!avatars) throw ClientLogicException("Avatars static data is empty!");
    if (!avatars.Any([&](const auto& avatar) { return avatar->Index == index; })) throw invalid;
    _payment.Require(user, ErrorCode::Sector_NoItemToRenameSector, NoItem);
}

void SetAvatarCmd::PreEdit(UserEditGuard& user, const Ref<SetAvatarInput>& input) {
    AddUndo(_payment.Pay(user));
    AddUndo(Change(user, user.Sector().Avatar(), input->AvatarId,
                  [](UserEditGuard& user, const String& avatar) { user.Sector().SetAvatar(avatar); }));
}

void SetAvatarCmd::Edit(UserEditGuard& user, const Ref<SetAvatarInput>&) {
    user.Notifications().Enqueue(New<AvatarChangedNotification>());
}
void SetAvatarCmd::Finish(UserEditGuard&, const Ref<SetAvatarInput>&) { _payment.Report(); }

CheckUserNameNotTakenCmd::CheckUserNameNotTakenCmd(const String& newName) : GameCmd("CheckUserNameNotTaken", newName) {
    if (String::IsNullOrEmpty(newName))
        throw ClientLogicException(ErrorCode::Sector_InvalidName, "Invalid sector name.");
}

/// First asks the server if the name is valid and not taken by another player, because the player shouldn't pay for a
/// name that the server refuses. Then renames the player. If the name is invalid or taken, the player keeps the old
/// name. The command still succeeds then, and its result contains the reason.
void TrySetSectorNameCmd::Execute() {
    const auto check = New<CheckUserNameNotTakenCmd>(Dto);
    FaultDto = nullptr;
    Begin();
    const Ref held(this);
    check->SwitchNotifierToSyncMode()
        ->IfOk([held](const Ref<CheckUserNameNotTakenCmd>& cmd) {
            held->ResultDto = cmd->Response()->Output();
            if (held->ResultDto->InvalidName || held->ResultDto->Taken)
                held->End(/*isOk=*/true);
            else
                held->Rename();
        })
        ->IfError([held](const Ref<CheckUserNameNotTakenCmd>& cmd) {
            held->FaultDto = cmd->Response()->FaultDto;
            held->End(/*isOk=*/false);
        })
        ->Execute();
}

/// Executes `cmd`, which renames the player. This is the last step of `TrySetSectorNameCmd`, so `TrySetSectorNameCmd`
/// then ends with the result of `cmd`.
template <class TCmd>
void TrySetSectorNameCmd::Finish(const Ref<TCmd>& cmd) {
    const Ref held(this);
    cmd->SwitchNotifierToSyncMode()
        ->IfOk([held] { held->End(/*isOk=*/true); })
        ->IfCancelledOrError([held](const Ref<TCmd>& cmd) {
            if (cmd->Response()) held->FaultDto = cmd->Response()->FaultDto;
            held->End(/*isOk=*/false);
        })
        ->Execute();
}

void TrySetSectorNameCmd::Rename() { Finish(New<SetSectorNameCmd>(Dto)); }
void TrySetSectorNameForItemCmd::Rename() { Finish(New<SetSectorNameForItemCmd>(Dto, _buyItem)); }

}
