/*
 * Declares the commands for promotion offers, the data that they exchange with the server, and
 * notifications about received rewards. The two commands that take something send the same input,
 * an offer ID, and edit the player's state in several steps around the request. `MarkOffersCmd` is
 * a simpler command that only reacts to a successful answer.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "model/commands/UserEditCmd.h"
#include "model/messages/RewardNotification.h"
#include "model/player/UserRef.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class UserPrize;
class UserPromotionOffer;
enum class PromotionOfferStateId : int32_t;

/// The place where the player has seen an offer.
VANTREL_ENUM(ExposureLocation, int32_t, Bank = 0, Popup = 1, SpecificIcon = 2)

class PromoGiftRewardReceivedNotification : public RewardNotification {
public:
    // `room` can be left out if the caller hasn't measured the free storage.
    explicit PromoGiftRewardReceivedNotification(const UserRef<UserPromotionOffer>& offer,
                                                 const RewardRoom& room = {})
        : RewardNotification(room), Offer(offer) {}

    const UserRef<UserPromotionOffer> Offer;
};

/// The player has taken today's prize of a retention pack.
class RetentionPackRewardReceivedNotification : public RewardNotification {
public:
    explicit RetentionPackRewardReceivedNotification(const UserRef<UserPromotionOffer>& offer,
                                                     const RewardRoom& room = {})
        : RewardNotification(room), Offer(offer) {}

    const UserRef<UserPromotionOffer> Offer;
};

class PromotionOfferInput : public Object {
    VANTREL_OBJECT(PromotionOfferInput)
    int64_t PromotionOfferId = 0;

    // Declared explicitly because the constructor below would otherwise suppress it.
    PromotionOfferInput() = default;
    explicit PromotionOfferInput(int64_t id) noexcept : PromotionOfferId(id) {}
};

// Contains the offer as the server sees it after the command. Edit() copies it into the player's
// offer, and skips this step if it is null.
class GetFreeOfferOutput : public Object {
    VANTREL_OBJECT(GetFreeOfferOutput)
    Ref<UserPromotionOffer> Offer;
};

// Takes an offer that has no price ID. Only an offer of the type `FreeGift` is marked as bought
// before the answer. The other types wait for the server's data.
class GetFreeOfferCmd : public UserEditCmd<GetFreeOfferCmd, PromotionOfferInput, GetFreeOfferOutput> {
public:
    explicit GetFreeOfferCmd(int64_t offerId)
        : UserEditCmd("PromotionOffer.TakeFreeOffer", New<PromotionOfferInput>(offerId)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<PromotionOfferInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<PromotionOfferInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<PromotionOfferInput>& input,
              const Ref<GetFreeOfferOutput>& output) override;
};

// Contains the prize that the server has decided on. Edit() gives exactly this prize and
// dereferences it, so a successful answer must contain it.
class TakeRetentionPackPrizeOutput : public Object {
    VANTREL_OBJECT(TakeRetentionPackPrizeOutput)
    Ref<UserPrize> GivenPrize;
};

/// Takes today's prize of a retention pack. Such a pack gives a prize each day.
class TakeRetentionPackPrizeCmd
    : public UserEditCmd<TakeRetentionPackPrizeCmd, PromotionOfferInput, TakeRetentionPackPrizeOutput> {
public:
    explicit TakeRetentionPackPrizeCmd(int64_t offerId)
        : UserEditCmd("PromotionOffer.TakeRetentionPackPrize", New<PromotionOfferInput>(offerId)) {}

protected:
    using Output = Ref<TakeRetentionPackPrizeOutput>;
    // Also stores the offer in `_offer` for the later steps.
    void Validate(const UserReadGuard& user, const Ref<PromotionOfferInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<PromotionOfferInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<PromotionOfferInput>& input, const Output& output) override;
    void Finish(UserEditGuard& user, const Ref<PromotionOfferInput>& input, const Output& output) override;

private:
    // Set by Validate() and read by Finish().
    Ref<UserPromotionOffer> _offer;
    // Set by PreEdit(). Finish() passes it to the notification, when the current room already
    // reflects the prize.
    RewardRoom _freeStorageBefore;  // before the prize was given
};

/// Describes what the player has done with an offer, for example seen or tapped it, and where. `MarkOffersCmd` sends
/// this to the server.
class OfferMark : public Object {
    VANTREL_OBJECT(OfferMark)
    int64_t PromotionOfferId = 0;
    // The local state uses only this value and the offer ID. The other fields are just sent to the
    // server.
    PromotionOfferStateId StateId{};
    String TabId;
    // Optional, so that a mark without a position differs from one with position 0.
    std::optional<int32_t> Position;
    // The type is qualified because the field has the same name. The initial value is 0, which is
    // `Bank`.
    vantrel::ExposureLocation ExposureLocation{};
    bool ClickedMore = false;
};

class MarkOffersInput : public Object {
    VANTREL_OBJECT(MarkOffersInput)
    List<Ref<OfferMark>> MarkOffers;
};

// Sends a list of marks in one request. The answer is `Void`, so OnOk() works with the marks from
// the request.
class MarkOffersCmd : public GameCmd<MarkOffersCmd, MarkOffersInput, Void> {
public:
    explicit MarkOffersCmd(const List<Ref<OfferMark>>& marks);

protected:
    void OnOk() override;
};

}
