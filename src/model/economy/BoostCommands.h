#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Ability;
class BlackMarketItem;
class ConstructionObjInfo;
class ExternalBuilding;
class LocalNotification;
class QuestState;
class SceneObject;
class Skill;
class TroopsHealing;
enum class BoostTypeId : int32_t;
enum class SceneLayer : int32_t;

class BuyBoostInput : public Object {
    VANTREL_OBJECT(BuyBoostInput)
    BoostTypeId TypeId{};
    std::optional<int64_t> ObjectId;
    std::optional<int32_t> RequestedObjectLevel;
    int32_t ResourceBoostPercentage = -1;
    bool AutoRenewal = false;
    std::optional<int32_t> BlackMarketItemId;
    std::optional<int32_t> ItemCount;
    Ref<Resources> Price;
};

class BuyBoostOutput : public Object {
    VANTREL_OBJECT(BuyBoostOutput)
    Ref<Resources> Price;
    std::optional<DateTime> ResourceBoostUntil;
};

/// Items of the black market to boost with. Without a type the player pays.
struct BoostItems {
    std::optional<int32_t> TypeId;
    int32_t Count = 1;
};

/// What is boosted.
struct BoostTarget {
    BoostTypeId TypeId;
    std::optional<int64_t> ObjectId;
};

/// Finishes something that takes time, for what that costs now. Or items of the black market, each worth a certain
/// time, bring its end nearer.
class BuyBoostCmd : public UserEditCmd<BuyBoostCmd, BuyBoostInput, BuyBoostOutput> {
protected:
    explicit BuyBoostCmd(BoostItems items = {});

    virtual BoostTarget Target() const = 0;
    /// Throws when that can't be boosted. Tells the server what else it has to know.
    virtual void FillInput(const UserReadGuard& user, BuyBoostInput& input) = 0;
    virtual void ValidateItem(const BlackMarketItem& item) const;
    virtual SceneLayer GetObjectSceneLayer() const;
    /// Whether the player pays what finishing at once costs.
    virtual bool HasInstantPrice() const { return true; }
    /// Whether several items are worth more than one.
    virtual bool CountsItems() const { return true; }
    /// What the boost does; it is paid for afterwards.
    virtual void Boost(UserEditGuard& user) = 0;
    /// The server has agreed.
    virtual void OnBoosted(UserEditGuard&) {}
    /// About the end of what is boosted; null for none.
    virtual Ref<LocalNotification> GetLocalNotification(DateTime finish) const;

    String Subject() const final;
    void Validate(const UserReadGuard& user, const Ref<BuyBoostInput>& input) final;
    void PreEdit(UserEditGuard& user, const Ref<BuyBoostInput>& input) final;
    void Edit(UserEditGuard& user, const Ref<BuyBoostInput>& input, const Ref<BuyBoostOutput>& output) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<BuyBoostInput>& input,
                               const Ref<BuyBoostOutput>& output) final;

    /// What the items are worth; absent when the player pays.
    std::optional<TimeSpan> ItemsTime() const;
    /// The work is finished now, or as much earlier as the items are worth. `isInstant`: the player isn't told of its
    /// end in either case.
    void Shorten(UserEditGuard& user, const Ref<ConstructionObjInfo>& work, bool isInstant);
    /// The same for a finish that isn't a work's: how much earlier it is; absent for now.
    std::optional<TimeSpan> GetShift(const UserReadGuard& user, DateTime finish) const;
    /// For the device, which has been told of another finish before.
    void MoveReminder(DateTime before, std::optional<DateTime> after);

private:
    Payment _payment;
    const BoostItems _items;
    Ref<const BlackMarketItem> _item;  // null when the player pays
};

/// The construction of a building, a research, or the work on an item of the inventory.
class BuySceneObjectBoostCmd : public BuyBoostCmd {
protected:
    BuySceneObjectBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items);

    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    SceneLayer GetObjectSceneLayer() const override;
    void Boost(UserEditGuard& user) override;
    void OnBoosted(UserEditGuard& user) override;
    Ref<LocalNotification> GetLocalNotification(DateTime finish) const override;

    const Ref<SceneObject> _object;
};

// Each throws for an object of another kind.

class BuyBuildingBoostCmd : public BuySceneObjectBoostCmd {
public:
    explicit BuyBuildingBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items = {});

protected:
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
};

class BuyTechnologyBoostCmd : public BuySceneObjectBoostCmd {
public:
    explicit BuyTechnologyBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items = {});
};

class BuyInventoryBoostCmd : public BuySceneObjectBoostCmd {
public:
    explicit BuyInventoryBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items = {});

protected:
    bool CountsItems() const override { return false; }
};

class BuySkillBoostCmd : public BuyBoostCmd {
public:
    explicit BuySkillBoostCmd(const UserRef<Skill>& skillRef, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    Ref<LocalNotification> GetLocalNotification(DateTime finish) const override;

private:
    const Ref<Skill> _skill;
};

class BuyAbilityBoostCmd : public BuyBoostCmd {
public:
    explicit BuyAbilityBoostCmd(const UserRef<Ability>& ability, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    void OnBoosted(UserEditGuard& user) override;
    Ref<LocalNotification> GetLocalNotification(DateTime finish) const override;

private:
    const Ref<Ability> _ability;
};

/// The troops are back at once. There are no items for that.
class BuyTroopsHealingBoostCmd : public BuyBoostCmd {
public:
    explicit BuyTroopsHealingBoostCmd(int64_t healingId) : _healingId(healingId) {}

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    /// Those who wait have their turn.
    void OnBoosted(UserEditGuard& user) override;

private:
    const int64_t _healingId;
};

/// The deadline of a quest of the day, which the server ends.
class BuyDailyBoostCmd : public BuyBoostCmd {
public:
    explicit BuyDailyBoostCmd(const UserRef<QuestState>& dailyStateRef, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    Ref<LocalNotification> GetLocalNotification(DateTime finish) const override;

private:
    const Ref<QuestState> _state;
};

/// The construction of an external building, or its repair, which can also be paid in screws.
class BuyExternalBuildingBoostCmd : public BuyBoostCmd {
public:
    BuyExternalBuildingBoostCmd(int32_t buildingId, bool forScrews, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    bool HasInstantPrice() const override { return !_forScrews; }
    void Boost(UserEditGuard& user) override;
    Ref<LocalNotification> GetLocalNotification(DateTime finish) const override;

private:
    const int32_t _buildingId;
    const bool _forScrews;
    Ref<ExternalBuilding> _building;
};

/// More of a resource for a while. The server knows the price.
class BuyResourceMiningBoostCmd : public BuyBoostCmd {
public:
    /// Throws when it isn't a boost of mining.
    BuyResourceMiningBoostCmd(BoostTypeId boostTypeId, int32_t percentage, bool autoRenewal, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    bool HasInstantPrice() const override { return false; }
    void Boost(UserEditGuard& user) override;

private:
    const BoostTypeId _boostTypeId;
    const int32_t _percentage;
    const bool _autoRenewal;
};

class SetResourceMiningBoostsAutoRenewalInput : public Object {
    VANTREL_OBJECT(SetResourceMiningBoostsAutoRenewalInput)
    bool BoostAutoRenewal = false;
    BoostTypeId TypeId{};
};

/// Whether a boost of mining goes on by itself.
class SetResourceMiningBoostsAutoRenewalCmd
    : public UserEditCmd<SetResourceMiningBoostsAutoRenewalCmd, SetResourceMiningBoostsAutoRenewalInput, Void> {
    using Input = SetResourceMiningBoostsAutoRenewalInput;

public:
    SetResourceMiningBoostsAutoRenewalCmd(bool isBoostAutoRenewalActive, BoostTypeId boostTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
};

}
