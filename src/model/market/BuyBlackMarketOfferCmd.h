#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
class TournamentStatistics;

class BuyBlackMarketOfferInput : public Object {
    VANTREL_OBJECT(BuyBlackMarketOfferInput)
    int32_t TypeId = 0;
    int32_t Number = 0;  // number of troops, or the index of the drawing's part
    // Where to place the building in the base. Only set if the player buys a building.
    std::optional<int32_t> XPos;
    std::optional<int32_t> YPos;
    std::optional<bool> Mirrored;
    std::optional<int32_t> SlotId;
};

class BuyBlackMarketOfferOutput : public Object {
    VANTREL_OBJECT(BuyBlackMarketOfferOutput)
    std::optional<int64_t> SceneObjectId;  // id of the new building
    Ref<Resources> Price;
    List<Ref<TournamentStatistics>> TournamentUserPointsDiff;
};

/// Buys troops, a part of a drawing or a defensive building on the black market.
class BuyBlackMarketOfferCmd
    : public UserEditCmd<BuyBlackMarketOfferCmd, BuyBlackMarketOfferInput, BuyBlackMarketOfferOutput> {
public:
    explicit BuyBlackMarketOfferCmd(const Ref<BuyBlackMarketOfferInput>& input);

protected:
    using Input = Ref<BuyBlackMarketOfferInput>;
    using Output = Ref<BuyBlackMarketOfferOutput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Output& output) override;
    void Finish(UserEditGuard& user, const Input& input, const Output& output) override;

private:
    void ValidateTroops(const UserReadGuard& user, int32_t count) const;
    void ValidateDrawing(const UserReadGuard& user, int32_t part) const;
    void ValidateBuilding(const UserReadGuard& user, const BuyBlackMarketOfferInput& input) const;
    void BuyTroops(UserEditGuard& user, int32_t count);
    void BuyDrawing(UserEditGuard& user, int32_t part);
    void BuyBuilding(UserEditGuard& user, const BuyBlackMarketOfferInput& input);
    bool IsForCrystals() const;

    Ref<const SceneObjectType> _type;
    Ref<const Resources> _price;
    Payment _payment;
    Ref<SceneObject> _building;
};

}
