#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "extras/records/OldRecords.h"
#include "model/commands/UserEditCmd.h"
#include "model/market/PromotionCommands.h"
#include "model/player/UserEditGuard.h"
#include "services/game/GameCmd.h"

/// \file
/// Requests about offers and rewards that no screen sends.

namespace vantrel {

class PriceModel;

/// Tells the server that the player has seen the prizes of the loyalty program.
class SetLoyaltyViewedDataCmd : public UserEditCmd<SetLoyaltyViewedDataCmd, Void, Void> {
public:
    SetLoyaltyViewedDataCmd() : UserEditCmd("LoyalityProgramManager.ViewedLoyalityData") {}

protected:
    void PreEdit(UserEditGuard& user) override;
};

class MarkOfferAsReadInput : public Object {
    VANTREL_OBJECT(MarkOfferAsReadInput)
    int64_t OfferId = 0;
    vantrel::ExposureLocation ExposureLocation{};
};

class MarkOfferAsReadCmd : public GameCmd<MarkOfferAsReadCmd, MarkOfferAsReadInput, Void> {
public:
    MarkOfferAsReadCmd(int64_t offerId, ExposureLocation location);

protected:
    void OnOk() override;
};

/// Marks that the player has seen the message about the purchase of an offer.
class MarkOfferPurchaseAsReadCmd : public GameCmd<MarkOfferPurchaseAsReadCmd, int64_t, Void> {
public:
    explicit MarkOfferPurchaseAsReadCmd(int64_t offerId) : GameCmd("MarkOfferPurchaseNotificationRead", offerId) {}

protected:
    void OnOk() override;
};

class GetUserPromotionPricesDto : public Object {
    VANTREL_OBJECT(GetUserPromotionPricesDto)
    Dictionary<int32_t, Ref<PriceModel>> PriceById;
};

class GetPromotionPricesCmd : public GameCmd<GetPromotionPricesCmd, Void, GetUserPromotionPricesDto> {
public:
    GetPromotionPricesCmd() : GameCmd("GetPromotionPrices") {}
};

class SetVipStateContinuationInput : public Object {
    VANTREL_OBJECT(SetVipStateContinuationInput)
    bool Enabled = false;
};

/// Switches the automatic renewal of the VIP level on or off. When the time of the level ends, the renewal buys another
/// item of the type that activated the level.
class SetVipStateContinuationCmd : public UserEditCmd<SetVipStateContinuationCmd, SetVipStateContinuationInput, Void> {
public:
    explicit SetVipStateContinuationCmd(bool enabled);

protected:
    void Validate(const UserReadGuard& user, const Ref<SetVipStateContinuationInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SetVipStateContinuationInput>& input) override;
};

}
