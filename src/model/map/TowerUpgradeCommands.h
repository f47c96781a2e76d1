#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "model/player/Resources.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;
enum class TowerFortificationTypeId : int32_t;

// Commands that upgrade the towers of the player's alliance. The data of a tower changes only after the server has
// answered.

class ContributeResourcesInput : public Object {
    VANTREL_OBJECT(ContributeResourcesInput)
    int64_t TowerId = 0;
    Ref<vantrel::Resources> Resources;
    bool StartUpgrade = false;
};
/// Contributes resources to the next level of a tower: equal amounts of titanite, uranium and money. Gold finishes the
/// level at once and can't be combined with other resources. The server returns the amount that it accepted, and the
/// player gets the rest back.
class ContributeResourcesCmd : public UserEditCmd<ContributeResourcesCmd, ContributeResourcesInput, Resources> {
public:
    ContributeResourcesCmd(int64_t towerId, const Resources& resources, bool startUpgrade);

protected:
    using Input = Ref<ContributeResourcesInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& accepted) override;
    void Finish(UserEditGuard& user, const Input& input, const Ref<Resources>& accepted) override;
};

class ContributeFortificationResourcesInput : public Object {
    VANTREL_OBJECT(ContributeFortificationResourcesInput)
    int64_t TowerId = 0;
    Ref<vantrel::Resources> Resources;
    TowerFortificationTypeId FortificationTypeId{};
    bool StartUpgrade = false;
};
/// Contributes resources to the next level of a tower's fortification. The player pays only after the server has
/// accepted the resources.
class ContributeFortificationResourcesCmd
    : public UserEditCmd<ContributeFortificationResourcesCmd, ContributeFortificationResourcesInput, Resources> {
public:
    ContributeFortificationResourcesCmd(int64_t towerId, const Resources& resources,
                                        TowerFortificationTypeId fortificationTypeId, bool startUpgrade);

protected:
    using Input = Ref<ContributeFortificationResourcesInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& accepted) override;
    void Finish(UserEditGuard& user, const Input& input, const Ref<Resources>& accepted) override;
};

class BoostTowerUpgradeInput : public Object {
    VANTREL_OBJECT(BoostTowerUpgradeInput)
    int64_t TowerId = 0;
    std::optional<TowerFortificationTypeId> FortificationTypeId;  // null for the upgrade of the tower itself
    BlackMarketItemId BoostId{};
};
/// Uses an item to shorten the current upgrade of a tower or one of its fortifications.
class BoostTowerUpgradeCmd : public UserEditCmd<BoostTowerUpgradeCmd, BoostTowerUpgradeInput, Void> {
public:
    BoostTowerUpgradeCmd(int64_t towerId, BlackMarketItemId itemId) : BoostTowerUpgradeCmd(towerId, {}, itemId) {}
    BoostTowerUpgradeCmd(int64_t towerId, std::optional<TowerFortificationTypeId> fortificationTypeId,
                         BlackMarketItemId itemId);

protected:
    using Input = Ref<BoostTowerUpgradeInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Finish(UserEditGuard& user, const Input& input) override;
};

}
