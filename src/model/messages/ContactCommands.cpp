/*
 * Edits the player's contacts through server commands and loads the radar search, which finds
 * players who could become contacts. Each editing command checks its input in `Validate`, changes
 * the local state in `PreEdit` and registers through `AddUndo` how to take that change back.
 * `PreEdit` relies on `Validate`: it uses the contact to update or the boost to buy without a null
 * check. The radar command changes no contacts and only passes the players it has found to the
 * user notes.
 */
#include "model/messages/ContactCommands.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/Payment.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/UserContactData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

// The quoted names are the keys of the fields in the serialized data, so they have to match what
// the server uses. A key has a meaning only within its type: "i" is a player's id here, but a
// boost in `BuyExtensionCellsInput` and an index in `GetRadarUsersOutput`.
VANTREL_TYPE(AddOrMoveContactInput, Object,
    FIELD(UserId, "i"),
    FIELD(GroupId, "g"))

VANTREL_TYPE(RemoveContactInput, Object,
    FIELD(UserId, "i"))

VANTREL_TYPE(UpdateContactInput, Object,
    FIELD(UserId, "i"),
    FIELD(Comment, "n"))

VANTREL_TYPE(BuyExtensionCellsInput, Object,
    FIELD(BoostId, "i"))

VANTREL_TYPE(GetRadarUsersInput, Object,
    FIELD(OrderTypeId, "o"),
    FIELD(MinLevel, "mi"),
    FIELD(MaxLevel, "mx"),
    FIELD(Desc, "d"),
    FIELD(StartIndex, "s"),
    FIELD(Count, "e"))

VANTREL_TYPE(GetRadarUsersOutput, Object,
    FIELD(UserNotes, "n"),
    FIELD(LastIndex, "i"))

namespace {

/// Returns the settings for contacts. Throws if the server has disabled contacts.
const UserContactSettings& RequireSettings() {
    const auto& settings = *Features()->UserContact;
    if (!settings.Enabled) throw ClientLogicException("Contacts are disabled.");
    return settings;
}

// Returns null if the static data has no black market. `BuyExtensionCellsCmd::Validate` then
// reports the same error as for a boost that isn't found.
Ref<const ExtraFavoriteUsersBoostType> FindBoost(int32_t id) {
    const auto& market = StaticData::Current()->BlackMarketData;
    return market ? market->GetExtraFavoriteUsersBoost(id) : nullptr;
}

}

AddOrMoveContactCmd::AddOrMoveContactCmd(ContactId id, UserContactGroupId group)
    : UserEditCmd("UserContactManager.AddOrMoveContact", New<AddOrMoveContactInput>(id.Id, group)) {}

/// A contact can be a player, a tower or an alliance's city. Throws for all other locations on the map, such as mines.
/// In `UserId`, locations have negative ids. Also throws if the group is `Interaction`, because only the game itself
/// adds players to this group.
void AddOrMoveContactCmd::Validate(const UserReadGuard&, const Ref<AddOrMoveContactInput>& input) {
    // Called only for its exception. The returned settings aren't needed here.
    RequireSettings();
    if (input->GroupId == UserContactGroupId::None || input->GroupId == UserContactGroupId::Interaction)
        throw ClientLogicException("Cannot move to None or Interaction group.");
    // If no location is found for the id, the check passes. This is how players get through.
    const auto location = AppModel::LocationNotes().GetByTargetId(input->UserId);
    if (location && !location->IsCity() && !location->IsTower())
        throw ClientLogicException("Only users, towers and cities can be added to contacts.");
}

void AddOrMoveContactCmd::PreEdit(UserEditGuard& user, const Ref<AddOrMoveContactInput>& input) {
    const auto contact = user.Contacts().GetContact(input->UserId);
    // Copy the group before the move, because the move may change the same contact object. An
    // empty value tells the undo that the contact didn't exist before.
    const auto previous = contact ? std::optional(contact->GroupId) : std::nullopt;
    user.Contacts().AddOrMoveContact(input->UserId, input->GroupId);
    AddUndo(
        [id = input->UserId, previous](UserEditGuard& user) { user.Contacts().UndoAddOrMoveContact(id, previous); });
}

RemoveContactCmd::RemoveContactCmd(ContactId id)
    : UserEditCmd("UserContactManager.RemoveContact", New<RemoveContactInput>(id.Id)) {}

void RemoveContactCmd::Validate(const UserReadGuard& user, const Ref<RemoveContactInput>& input) {
    RequireSettings();
    if (!user.Contacts().GetContact(input->UserId)) throw ClientLogicException("Cannot remove unexisting contact.");
}

void RemoveContactCmd::PreEdit(UserEditGuard& user, const Ref<RemoveContactInput>& input) {
    // The contact is removed right here, while the captures of the lambda are initialized, and not
    // when the undo runs. The lambda keeps the result of the removal, so that the undo can put the
    // same contact back.
    AddUndo([removed = user.Contacts().RemoveContact(input->UserId)](UserEditGuard& user) {
        user.Contacts().UndoRemove(removed);
    });
}

UpdateContactCmd::UpdateContactCmd(ContactId id, const String& comment)
    : UserEditCmd("UserContactManager.UpdateContact", New<UpdateContactInput>(id.Id, comment)) {}

void UpdateContactCmd::Validate(const UserReadGuard& user, const Ref<UpdateContactInput>& input) {
    const auto& settings = RequireSettings();
    // `PreEdit` reads the old comment from this contact without another check, so a missing
    // contact must be rejected here.
    if (!user.Contacts().GetContact(input->UserId)) throw ClientLogicException("Cannot update unexisting contact.");
    // A null comment skips the length check. The limit itself is allowed: if `MaxCommentSize` is
    // 100, a length of 100 passes and 101 throws.
    if (!input->Comment.IsNull() && Utf16::Length(input->Comment) > settings.MaxCommentSize)
        throw ClientLogicException("The comment is too big.");
}

void UpdateContactCmd::PreEdit(UserEditGuard& user, const Ref<UpdateContactInput>& input) {
    // This must be a copy and not a reference. The next line replaces the contact's comment, and
    // the undo needs the old text.
    const String before = user.Contacts().GetContact(input->UserId)->Comment;
    user.Contacts().SetComment(input->UserId, input->Comment);
    AddUndo([id = input->UserId, before](UserEditGuard& user) { user.Contacts().SetComment(id, before); });
}

BuyExtensionCellsCmd::BuyExtensionCellsCmd(int32_t boostId)
    : UserEditCmd("UserContactManager.BuyExtensionCells", New<BuyExtensionCellsInput>(boostId)) {}

/// Checks if the player can pay for a longer list of contacts. This isn't possible if the list already has its maximum
/// length.
void BuyExtensionCellsCmd::Validate(const UserReadGuard& user, const Ref<BuyExtensionCellsInput>& input) {
    const auto& settings = RequireSettings();
    const auto boost = FindBoost(input->BoostId);
    if (!boost) throw ClientLogicException(ErrorCode::BlackMarket_InvalidExtraFavoriteUsersBoostId, "Invalid BoostId.");
    // The price is checked before the length of the list. A player who has too few resources and
    // also a full list gets the error about resources.
    if (!user.Resources().IsEnough(boost->Price))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, "Not enough resources.");
    if (user.Contacts().CurrentCellsLimit() >= settings.MaxCellsLimit)
        throw ClientLogicException(ErrorCode::BlackMarket_MaximumExtraFavoriteUsersReached,
                                   "Max extra favorite users reached.");
}

/// Takes the price and makes the list of contacts longer before the server has answered. Near the maximum length, the
/// player gets only the cells that still fit, for the full price.
void BuyExtensionCellsCmd::PreEdit(UserEditGuard& user, const Ref<BuyExtensionCellsInput>& input) {
    const auto boost = FindBoost(input->BoostId);
    AddUndo(Payment::Pay(user, boost->Price));
    // Calculate this before `ExtendCells` changes the current limit. For example, if the boost
    // gives 10 cells, the limit is 95 and the maximum is 100, the result is min(10, 5) = 5.
    // `Validate` has rejected a full list, so at least one cell is left.
    const int32_t cells =
        std::min(boost->BoostValue, RequireSettings().MaxCellsLimit - user.Contacts().CurrentCellsLimit());
    user.Contacts().ExtendCells(cells);
    // The undo takes back the number of cells that were really added, 5 in the example, and not
    // the full value of the boost.
    AddUndo([cells](UserEditGuard& user) { user.Contacts().ExtendCells(-cells); });
}

// Queues the notification apart from the steps in `PreEdit`, because no undo is registered that
// could take it back.
void BuyExtensionCellsCmd::Finish(UserEditGuard& user, const Ref<BuyExtensionCellsInput>&) {
    user.Notifications().Enqueue(New<BlackMarketItemBoughtNotification>());
}

// `OnOkPartial` calls this function too, so it must also cope with partial results. Without an
// output, the notes stay as they are.
void GetRadarUsersCmd::OnOkFull(const Ref<GetRadarUsersOutput>& output) {
    if (output) AppModel::UserNotes().Update(output->UserNotes);
}

}
