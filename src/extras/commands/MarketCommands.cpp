/*
 * Reports to the server what the player has seen of offers and rewards, and switches the renewal
 * of the VIP level. The commands based on `UserEditCmd` change the local data in PreEdit() and
 * register an undo step for it. The commands that mark offers wait instead: their OnOk() changes
 * the local offers through EditOffers().
 */
#include "extras/commands/MarketCommands.h"

#include <cstdint>
#include <optional>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

void SetLoyaltyViewedDataCmd::PreEdit(UserEditGuard& user) {
    // The setter takes an optional, so undoing can also restore a value that was not set before.
    AddUndo(Change(
        user, user.LoyaltyProgram().IsLoyaltyViewed(), true,
        [](UserEditGuard& user, std::optional<bool> isViewed) { user.LoyaltyProgram().SetLoyaltyViewed(isViewed); }));
}

VANTREL_TYPE(MarkOfferAsReadInput, Object,
    FIELD(OfferId, "p"),
    FIELD(ExposureLocation, "e"))

VANTREL_TYPE(GetUserPromotionPricesDto, Object, FIELD(PriceById, "p"))

/// Calls `change` with the player's offers and raises `OnChanged`. Does nothing if the player has signed out.
template <class Change>
static void EditOffers(Change change) {
    // The callers run when the server has answered, and the player may have signed out by then.
    // The check must therefore come before EditUser().
    if (!AppModel::IsActive()) return;
    auto user = AppModel::EditUser();
    change(user.Promotions());
    user.Promotions().OnChanged.Enqueue();
}

/// Creates a command that reports to the server that the player has seen an offer, and where.
MarkOfferAsReadCmd::MarkOfferAsReadCmd(int64_t offerId, ExposureLocation location)
    : GameCmd("MarkOfferReadExtended", MakeInput<MarkOfferAsReadInput>([&](auto& input) {
                  input.OfferId = offerId;
                  input.ExposureLocation = location;
              })) {}

/// Removes the mark that shows that the player hasn't seen the offer yet.
void MarkOfferAsReadCmd::OnOk() {
    EditOffers([this](auto& promotions) { promotions.MarkOfferAsRead(Request()->Dto->OfferId); });
}

// The request's `Dto` is the offer's id itself here, not an input object with a field for it.
void MarkOfferPurchaseAsReadCmd::OnOk() {
    EditOffers([this](auto& promotions) { promotions.MarkOfferPurchaseAsRead(Request()->Dto); });
}

VANTREL_TYPE(SetVipStateContinuationInput, Object, FIELD(Enabled, "e"))

SetVipStateContinuationCmd::SetVipStateContinuationCmd(bool enabled)
    : UserEditCmd("EnableVipStateContinuation",
                  MakeInput<SetVipStateContinuationInput>([&](auto& input) { input.Enabled = enabled; })) {}

void SetVipStateContinuationCmd::Validate(const UserReadGuard& user, const Ref<SetVipStateContinuationInput>&) {
    const auto state = user.Vip().ActiveState();
    if (!state) throw ClientLogicException(ErrorCode::Vip_ThereIsNoActiveState, "There are no active state");
    // Renewal buys the activating item again, so that item needs a black market price. An item
    // without one counts as a bonus. The input is ignored, so both checks also apply when renewal
    // is switched off.
    if (!user.Shop().GetBlackMarketItemPrice(state->ActivatorId))
        throw ClientLogicException(ErrorCode::Vip_CannotContinueBonusItem, "The item is bonus");
}

void SetVipStateContinuationCmd::PreEdit(UserEditGuard& user, const Ref<SetVipStateContinuationInput>& input) {
    // Dereferencing the active state relies on Validate(), which throws if there is none.
    AddUndo(Change(*user.Vip().ActiveState(), &VipState::Continue, input->Enabled));
}

}
