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
class QuestState;
class SceneObject;
class Skill;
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

/// The black market items that are used for a boost. If `TypeId` is null, the player pays gold instead.
struct BoostItems {
    std::optional<int32_t> TypeId;
    int32_t Count = 1;
};

/// The kind of boost, and the object that is sped up.
struct BoostTarget {
    BoostTypeId TypeId;
    std::optional<int64_t> ObjectId;
};

/// Base class of commands that shorten work in progress. The player can pay to finish the work at once, or use black
/// market items that shorten it by a fixed time.
class BuyBoostCmd : public UserEditCmd<BuyBoostCmd, BuyBoostInput, BuyBoostOutput> {
protected:
    explicit BuyBoostCmd(BoostItems items = {});

    virtual BoostTarget Target() const = 0;
    /// Adds data to the request that the server needs only for this kind of work. Throws if the work can't be finished
    /// earlier.
    virtual void FillInput(const UserReadGuard& user, BuyBoostInput& input) = 0;
    virtual void ValidateItem(const BlackMarketItem& item) const;
    virtual SceneLayer GetObjectSceneLayer() const;
    /// Returns true if the player can finish the work for gold, at a price that the client computes. Validate() then
    /// checks if the player has enough gold. Returns false if the price is in screws, or if only the server knows the
    /// price.
    virtual bool HasInstantPrice() const { return true; }
    /// Returns true if several items shorten the work by the sum of their times. Returns false if they shorten it only
    /// by the time of one item.
    virtual bool CountsItems() const { return true; }
    /// Shortens or finishes the work. The command takes the payment after this call.
    virtual void Boost(UserEditGuard& user) = 0;
    /// Called after the server has accepted the boost.
    virtual void OnBoosted(UserEditGuard&) {}

    String Subject() const final;
    void Validate(const UserReadGuard& user, const Ref<BuyBoostInput>& input) final;
    void PreEdit(UserEditGuard& user, const Ref<BuyBoostInput>& input) final;
    void Edit(UserEditGuard& user, const Ref<BuyBoostInput>& input, const Ref<BuyBoostOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<BuyBoostInput>& input, const Ref<BuyBoostOutput>& output) final;

    /// Returns by how much the items shorten the work. Returns null if the player pays gold instead.
    std::optional<TimeSpan> ItemsTime() const;
    enum class EndNotification { Keep, Suppress };
    /// Shortens the work by the time of the items. Finishes the work now if the player pays instead, or if the items
    /// save more than the remaining time. Sets `InstantFinish` if the work is finished now, or if `notification` is
    /// `Suppress`.
    void Shorten(UserEditGuard& user, const Ref<ConstructionObjInfo>& work, EndNotification notification);
    /// Returns by how much the items shorten work that would end at `finish`. Returns null if the work should be
    /// finished now, because the player pays or because the items save more than the remaining time.
    std::optional<TimeSpan> GetShift(const UserReadGuard& user, DateTime finish) const;

private:
    Payment _payment;
    const BoostItems _items;
    Ref<const BlackMarketItem> _item;  // null if the player pays instead
};

/// Speeds up a construction, a research, or the work on an inventory item.
class BuySceneObjectBoostCmd : public BuyBoostCmd {
protected:
    BuySceneObjectBoostCmd(const UserRef<SceneObject>& sceneObjectRef, BoostItems items);

    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    SceneLayer GetObjectSceneLayer() const override;
    void Boost(UserEditGuard& user) override;
    void OnBoosted(UserEditGuard& user) override;

    const Ref<SceneObject> _object;
};

// The constructors of the following classes throw if the object is of another kind.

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

private:
    const Ref<Ability> _ability;
};

/// Finishes the healing of troops at once. The player can only pay gold for this, and not use items.
class BuyTroopsHealingBoostCmd : public BuyBoostCmd {
public:
    explicit BuyTroopsHealingBoostCmd(int64_t healingId) : _healingId(healingId) {}

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    /// Starts to heal the next troops in the queue.
    void OnBoosted(UserEditGuard& user) override;

private:
    const int64_t _healingId;
};

/// Shortens the running time of a daily quest. The player starts such a quest, waits until its time is over, and then
/// collects the reward.
class BuyDailyBoostCmd : public BuyBoostCmd {
public:
    explicit BuyDailyBoostCmd(const UserRef<QuestState>& dailyStateRef, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;

private:
    const Ref<QuestState> _state;
};

/// Speeds up the construction or repair of an outpost (`ExternalBuilding`). A repair can also be paid in screws.
class BuyExternalBuildingBoostCmd : public BuyBoostCmd {
public:
    BuyExternalBuildingBoostCmd(int32_t buildingId, bool forScrews, BoostItems items = {});

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    bool HasInstantPrice() const override { return !_forScrews; }
    void Boost(UserEditGuard& user) override;

private:
    const int32_t _buildingId;
    const bool _forScrews;
    Ref<ExternalBuilding> _building;
};

}
