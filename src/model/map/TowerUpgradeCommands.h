#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "model/player/Resources.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;
enum class TowerFortificationTypeId : int32_t;

// How players raise the towers that their alliance holds. A tower itself changes once the server has answered.

class ContributeResourcesInput : public Object {
    VANTREL_OBJECT(ContributeResourcesInput)
    int64_t TowerId = 0;
    Ref<vantrel::Resources> Resources;
    bool StartUpgrade = false;
};
/// Gives resources toward the tower's next level: as much titanite as uranium and money. Or gold alone, which finishes
/// the level at once. Answers with what the server took; the rest comes back.
class ContributeResourcesCmd : public UserEditCmd<ContributeResourcesCmd, ContributeResourcesInput, Resources> {
public:
    ContributeResourcesCmd(int64_t towerId, const Resources& resources, bool startUpgrade);

protected:
    using Input = Ref<ContributeResourcesInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
};

class ContributeFortificationResourcesInput : public Object {
    VANTREL_OBJECT(ContributeFortificationResourcesInput)
    int64_t TowerId = 0;
    Ref<vantrel::Resources> Resources;
    TowerFortificationTypeId FortificationTypeId{};
    bool StartUpgrade = false;
};
/// The same for one of the tower's fortifications. The player pays once the server has taken something.
class ContributeFortificationResourcesCmd
    : public UserEditCmd<ContributeFortificationResourcesCmd, ContributeFortificationResourcesInput, Resources> {
public:
    ContributeFortificationResourcesCmd(int64_t towerId, const Resources& resources,
                                        TowerFortificationTypeId fortificationTypeId, bool startUpgrade);

protected:
    using Input = Ref<ContributeFortificationResourcesInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input, const Ref<Resources>& taken) override;
};

class BoostTowerUpgradeInput : public Object {
    VANTREL_OBJECT(BoostTowerUpgradeInput)
    int64_t TowerId = 0;
    std::optional<TowerFortificationTypeId> FortificationTypeId;  // absent: the tower's own upgrade
    BlackMarketItemId BoostId{};
};
/// Shortens an upgrade that runs with an item.
class BoostTowerUpgradeCmd : public UserEditCmd<BoostTowerUpgradeCmd, BoostTowerUpgradeInput, Void> {
public:
    BoostTowerUpgradeCmd(int64_t towerId, BlackMarketItemId itemId) : BoostTowerUpgradeCmd(towerId, {}, itemId) {}
    BoostTowerUpgradeCmd(int64_t towerId, std::optional<TowerFortificationTypeId> fortificationTypeId,
                         BlackMarketItemId itemId);

protected:
    using Input = Ref<BoostTowerUpgradeInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Input& input) override { Edit(user, input); }
};

}
