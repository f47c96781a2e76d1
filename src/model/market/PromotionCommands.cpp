/*
 * Takes free offers and daily prizes of retention packs, and records what the player has done with
 * offers. The two commands that take something check the state in Validate(), prepare in PreEdit()
 * and apply the server's answer in Edit(). Marks change the state only in OnOk(). After changing a
 * free offer or marks, the code enqueues `OnChanged` so that listeners can refresh.
 */
#include "model/market/PromotionCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "net/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(PromotionOfferInput, Object, FIELD(PromotionOfferId, "p"))
VANTREL_TYPE(GetFreeOfferOutput, Object, FIELD(Offer, "o"))
VANTREL_TYPE(TakeRetentionPackPrizeOutput, Object, FIELD(GivenPrize, "u"))

VANTREL_TYPE(OfferMark, Object,
    FIELD(PromotionOfferId, "i"),
    FIELD(StateId, "s"),
    FIELD(TabId, "t"),
    FIELD(Position, "p"),
    FIELD(ExposureLocation, "e"),
    FIELD(ClickedMore, "m"))

VANTREL_TYPE(MarkOffersInput, Object, FIELD(MarkOffers, "o"))

/// Checks that the offer is free and that the player hasn't taken it yet.
void GetFreeOfferCmd::Validate(const UserReadGuard& user, const Ref<PromotionOfferInput>& input) {
    const auto offer = user.Promotions().GetOffer(input->PromotionOfferId);
    if (!offer) throw ClientLogicException(Format("No offer found with id {0}.", input->PromotionOfferId));
    if (offer->PriceId) throw ClientLogicException(Format("Offer with id {0} is not free.", input->PromotionOfferId));
    // Don't check if the offer has ended. The client hides each offer some minutes before its end, but the server still
    // accepts it in these minutes (see `AdditionalPaymentMinutes`).
    const bool isTaken = offer->StateId >= PromotionOfferStateId::Closed;
    // The comparison depends on the order of the enum values: `Closed` and each state with a
    // higher number count as taken.
    if (isTaken) throw ClientLogicException(Format("Offer with id {0} is taken.", input->PromotionOfferId));
}

// Marks a free gift as bought without waiting for the server. Both the state and the event have an
// undo step, so that a failed command restores the offer.
void GetFreeOfferCmd::PreEdit(UserEditGuard& user, const Ref<PromotionOfferInput>& input) {
    const auto offer = user.Promotions().GetOffer(input->PromotionOfferId);
    if (offer->TypeId != PromotionOfferTypeId::FreeGift) return;  // other offers stay open after they were taken
    AddUndo(Change(*offer, &UserPromotionOffer::StateId, PromotionOfferStateId::Bought));
    // Listeners have to hear about the rollback too, or they would keep showing the offer as
    // bought.
    AddUndo([](UserEditGuard& user) { user.Promotions().OnChanged.Enqueue(); });
    user.Promotions().OnChanged.Enqueue();
}

void GetFreeOfferCmd::Edit(UserEditGuard& user, const Ref<PromotionOfferInput>& input,
                           const Ref<GetFreeOfferOutput>& output) {
    const auto offer = user.Promotions().GetOffer(input->PromotionOfferId);
    // If the offer has left the player's state or the answer contains none, there is nothing to
    // copy, and the result of PreEdit() stays.
    if (!offer || !output->Offer) return;
    offer->Update(user, output->Offer);
    user.Promotions().OnChanged.Enqueue();
}

/// Checks if the player can take a prize of this retention pack today. Such a pack gives a prize on each of several
/// days.
void TakeRetentionPackPrizeCmd::Validate(const UserReadGuard& user, const Ref<PromotionOfferInput>& input) {
    // Kept in the command because Finish() needs the offer for its notification.
    _offer = user.Promotions().GetOffer(input->PromotionOfferId);
    if (!_offer)
        throw ClientLogicException(
            Format("There is no active retention offer with id = {0}", input->PromotionOfferId));
    if (!user.Promotions().GetRetentionPackCurrentDayPrize(*_offer))
        throw ClientLogicException(Format("The offer {0} has no prize for today any more", input->PromotionOfferId));
}

void TakeRetentionPackPrizeCmd::PreEdit(UserEditGuard& user, const Ref<PromotionOfferInput>&) {
    // Has to be measured here, because Edit() adds the prize and so changes the free room.
    _freeStorageBefore = RewardRoom(user);
}

void TakeRetentionPackPrizeCmd::Edit(UserEditGuard& user, const Ref<PromotionOfferInput>& input, const Output& output) {
    // Comes first so that the prize is added to a normalized state. The prize itself is taken from
    // the answer and not predicted.
    Normalizer::Normalize(user);
    user.Promotions().GiveRetentionPackPrize(input->PromotionOfferId, *output->GivenPrize);
}

// Uses what Validate() and PreEdit() have stored in this command, so all the steps must run on the
// same object.
void TakeRetentionPackPrizeCmd::Finish(UserEditGuard& user, const Ref<PromotionOfferInput>&, const Output&) {
    user.Notifications().Enqueue(
        New<RetentionPackRewardReceivedNotification>(UserRef(user, _offer), _freeStorageBefore));
}

MarkOffersCmd::MarkOffersCmd(const List<Ref<OfferMark>>& marks)
    : GameCmd("MarkOffer", MakeInput<MarkOffersInput>([&](auto& input) { input.MarkOffers = marks; })) {}

// Repeats the marks in the local state after the request has succeeded. They are read from the
// request, since the answer has no data.
void MarkOffersCmd::OnOk() {
    if (!AppModel::IsActive()) return;  // the player has signed out
    auto user = AppModel::EditUser();
    for (const auto& mark : Request()->Dto->MarkOffers)
        user.Promotions().MarkOffer(mark->PromotionOfferId, mark->StateId);
    // One event after the loop covers all the marks.
    user.Promotions().OnChanged.Enqueue();
}

}
