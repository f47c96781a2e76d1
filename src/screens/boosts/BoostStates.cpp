/*
 * Models timed jobs that a player can speed up: how long a job still runs, what finishing it
 * costs, which items it takes and which command speeds it up. The factories at the end wrap a
 * model reference or a plain id in one of the job classes, which are hidden in an unnamed
 * namespace, so callers work through `BoostState` alone. The base class derives remaining time and
 * progress from the `GetTimes` of the subclass, and finds usable items through its `Takes`. A job
 * keeps just its target and a few values fixed at construction; queries read the current model
 * through the guard they receive. Commands are built on request: with an item id they use that
 * item, and without one they pay the price or donate it.
 */
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TrainingCompletedNotification.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTierCommands.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitMoveCommands.h"
#include "model/army/UnitReturnCommands.h"
#include "model/army/UnitStates.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/GeneralRevivalCommands.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerUpgradeCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/boosts/BoostState.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/forms/MarketStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/towers/FortificationContexts.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/RefreshableContextSubscriber.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Returns the screen on which the player can speed up this kind of job, or `None` if there is no such screen.
FormType BoostState::Form() const {
    // Healing and alliance city research report `BoostActionType::None`, and so does a scene
    // object that is no building, technology or inventory item. These jobs therefore have no
    // screen here, though they can still be finished through `Boost`.
    switch (Type()) {
    case BoostActionType::None: return FormType::None;
    case BoostActionType::Building: return FormType::BuildingBoostForm;
    case BoostActionType::Technology: return FormType::TechnologyBoostForm;
    case BoostActionType::TroopsOrder: return FormType::TroopsOrderBoostForm;
    case BoostActionType::TroopsQueue: return FormType::TroopsQueueBoostForm;
    case BoostActionType::Skill: return FormType::SkillBoostForm;
    case BoostActionType::InventoryItem: return FormType::InventoryItemBoostForm;
    case BoostActionType::DragonAbility: return FormType::DragonAbilityBoostForm;
    case BoostActionType::DailyQuest: return FormType::DailyQuestBoostForm;
    case BoostActionType::UnitsMoving: return FormType::UnitsMovingBoostForm;
    case BoostActionType::TowerUpgrading: return FormType::EmitterUpgradingBoostForm;
    case BoostActionType::FortificationUpgrading: return FormType::FortificationUpgradingBoostForm;
    case BoostActionType::ExternalBuilding: return FormType::ExternalBuildingBoostForm;
    case BoostActionType::TroopsTierUpgrade: return FormType::TroopsTierUpgradingBoostForm;
    case BoostActionType::GeneralRevival: return FormType::GeneralReviveBoostForm;
    }
    // Reached only by a value without a case above. The switch has no `default`, so compilers that
    // check enum switches can point out a newly added job type.
    return FormType::None;
}

// Turns a missing construction into empty times. Subclasses can pass on the result of a failed
// lookup, and the base class then reports neither a remaining time nor a progress.
BoostState::Times BoostState::TimesOf(const Ref<ConstructionObjInfo>& construction) {
    if (!construction) return {};
    return {construction->ConstructionStartTime, construction->ConstructionFinishTime};
}

// Subtracts the current time of the player's state from the finish time. The result isn't clamped:
// with a finish at 12:00:30 it is 20 s at 12:00:10, but -10 s at 12:00:40. Jobs that know their
// remaining time directly override this method.
std::optional<TimeSpan> BoostState::GetLeftTime(const UserReadGuard& user) const {
    const auto finishTime = GetTimes(user).Finish;
    return finishTime ? std::optional(*finishTime - user.Normalization().Time()) : std::nullopt;
}

std::optional<double> BoostState::GetProgress(const UserReadGuard& user) const {
    const auto [start, finish] = GetTimes(user);
    const auto now = user.Normalization().Time();
    // Once the finish time has passed there is no progress to show, even if the model still holds
    // the job. At exactly the finish time the calculation below still runs and gives 1.
    if (!start || !finish || now > *finish) return std::nullopt;
    const auto totalSeconds = (*finish - *start).TotalSeconds();
    // Measures back from the end: with a start at 0 s, a finish at 200 s and the time at 50 s,
    // this is 1 - 150 / 200 = 0.25. A job without any length counts as complete, which also avoids
    // a division by zero.
    return totalSeconds > 0 ? 1 - (*finish - now).TotalSeconds() / totalSeconds : 1;
}

// `Takes` and `Shop` depend on this layer. Of the jobs below, only `SceneObjectBoost` overrides
// it, because the others have no object with graphics of its own.
SceneLayer BoostState::GetObjectSceneLayer(const UserReadGuard&) const { return SceneLayer::Default; }

// The rule for ordinary jobs: the item must save a fixed time and fit the layer of the object.
// Subclasses with other kinds of items replace this method, and `HasItems` follows them because
// the call is virtual.
bool BoostState::Takes(const UserReadGuard& user, const BlackMarketItem& item) const {
    if (item.ItemTypeId() != BlackMarketItemTypeId::BoostItems || !item.BoostData) return false;
    const auto& boost = *item.BoostData;
    // An item with a `TimeFactor` changes a speed and means nothing for a job with a fixed end. An
    // item with 300 s and factor 0 passes, while one with 300 s and factor 0.5 doesn't.
    const bool savesTime = boost.TimeSeconds > 0 && boost.TimeFactor == 0;
    return savesTime &&
           (boost.ApplicableForLayer == SceneLayer::All || boost.ApplicableForLayer == GetObjectSceneLayer(user));
}

// Searches the static list of item types and asks for each one whether the player owns it and
// whether this job takes it. Items that could merely be bought don't count here;
// `UnitBoost::HasUsableItem` includes those.
bool BoostState::HasItems(const UserReadGuard& user) const {
    return StaticData::Current()->BlackMarketData->Items.Any(
        [&](const auto& item) { return user.BlackMarket().HasItems(item->Id) && Takes(user, *item); });
}

// Picks the shop category that goes with the items from `Takes`. If a subclass changes one of the
// two methods, the other usually has to change too, or the player is sent to items that the job
// refuses.
Categories BoostState::Shop(const UserReadGuard& user) const {
    return GetObjectSceneLayer(user) == SceneLayer::Future ? Categories::FutureBoosts : Categories::BoostsSendingTroops;
}

namespace {

// These overloads let `BoostOf` read the id of any supported target. Using `BoostOf` with a new
// type requires another overload here. Skills and abilities are identified by their type, not by a
// separate instance id.
int64_t IdOf(const SceneObject& object) { return object.Key(); }
int64_t IdOf(const Skill& skill) { return skill.TypeId; }
int64_t IdOf(const Ability& ability) { return ability.TypeId; }
int64_t IdOf(const QuestState& quest) { return quest.QuestId; }
int64_t IdOf(const Location& location) { return location.Id; }
int64_t IdOf(const TroopsOrder& order) { return order.Id; }
int64_t IdOf(const Unit& unit) { return unit.UnitId; }

/// Base class for jobs that belong to an object in the player's state, for example to a building or a march (`Unit`).
template <class T>
class BoostOf : public BoostState {
public:
    // The target must exist in the player's state at this moment, because its id is read right
    // away. Later queries resolve the reference again and see the current object.
    explicit BoostOf(const UserRef<T>& target) : _target(target), _id(IdOf(*target.Get(AppModel::ReadUser()))) {}

protected:
    int64_t Id() const override { return _id; }
    const UserRef<T> _target;

private:
    // Stored once, so `Id()` needs no read guard and the job keeps its identity while the object
    // behind the reference changes.
    const int64_t _id;
};

/// The work on a building, on a technology or on an item of the player's hero.
class SceneObjectBoost : public BoostOf<SceneObject> {
public:
    using BoostOf::BoostOf;
    // Looks up the type on each call instead of storing it. There is no guard parameter, so the
    // method opens a read guard of its own.
    BoostActionType Type() const override {
        const auto type = _target.Get(AppModel::ReadUser())->Type();
        if (type->IsBuilding()) return BoostActionType::Building;
        if (type->IsTechnology()) return BoostActionType::Technology;
        return type->IsInventoryItem() ? BoostActionType::InventoryItem : BoostActionType::None;
    }
    // Registers for the events of buildings, technologies and the inventory without asking which
    // kind the target is. That keeps this method free of the case distinction in `Type`.
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Sector().OnBuildingFinished, _target.Get(user));
        subscriber.Enable(user.Technologies().OnChanged, _target.Get(user));
        subscriber.Enable(user.Inventory().OnInventoryChanged);
    }
    bool IsRunning(const UserReadGuard& user) const override { return _target.Get(user)->InProgress(); }
    // Technologies and inventory items pass without further checks. A building is refused if its
    // type forbids boosts, or if it is broken and its repair may not be sped up.
    bool CanBoost(const UserReadGuard& user) const override {
        const auto& object = *_target.Get(user);
        if (!object.IsBuilding()) return true;
        // Two different objects share a name here: `Type()->BuildingInfo` describes the building
        // type, while `object.BuildingInfo` holds the state of this one building. The check for a
        // building must come first, because both are read without a null check.
        return !object.Type()->BuildingInfo->BoostIsNotAllowed &&
               (!object.BuildingInfo->Broken || object.RepairBoostAllowed());
    }
    // Makes a building of the `Future` layer take items for that layer or for `All`, and sends the
    // player to `FutureBoosts`. A type without graphics falls back to the default layer.
    SceneLayer GetObjectSceneLayer(const UserReadGuard& user) const override {
        const auto& graphics = _target.Get(user)->Type()->GraphicsInfo;
        return graphics ? graphics->Layer : SceneLayer::Default;
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantObjectBoostPrice(_target.Get(user));
    }
    String GetName(const UserReadGuard& user) const override {
        return LocalizedText::TextOf(_target.Get(user)->Type()->Name);
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        const auto type = Type();
        // Declared with the common base type of the three commands, so that one call of `By`
        // serves them all. The last branch handles everything that is neither a building nor a
        // technology.
        Ref<BuyBoostCmd> cmd;
        if (type == BoostActionType::Building)
            cmd = New<BuyBuildingBoostCmd>(_target, BoostItems{itemId});
        else if (type == BoostActionType::Technology)
            cmd = New<BuyTechnologyBoostCmd>(_target, BoostItems{itemId});
        else
            cmd = New<BuyInventoryBoostCmd>(_target, BoostItems{itemId});
        return By(cmd);
    }
    // Each kind of object has its own check in the alliance help. For an inventory item the check
    // also needs the kind of request, since upgrading and dismantling are separate requests.
    bool CanAskForHelp(const UserReadGuard& user) const override {
        const auto& object = _target.Get(user);
        const auto& help = user.Alliance().Help();
        if (object->IsBuilding())  // new buildings have a negative id until the server has confirmed them
            return object->Id >= 0 && !object->BuildingInfo->Broken && help.IsBuildingHelpAvailable(object);
        return object->IsTechnology() ? help.IsTechHelpAvailable(object)
                                      : help.IsInventoryHelpAvailable(object, GetHelpType(*object));
    }
    // Sends `Key()`, the same value that `IdOf` uses for a scene object, and the request type from
    // `GetHelpType`. Call it only after `CanAskForHelp` has returned true, because nothing is
    // checked again here.
    Ref<JobCmd> AskForHelp() const override {
        const auto& object = *_target.Get(AppModel::ReadUser());
        return By(
            New<AddSceneObjectRequestAllianceHelpCmd>(object.Key(), /*important=*/false, "", GetHelpType(object)));
    }

protected:
    Times GetTimes(const UserReadGuard& user) const override { return TimesOf(_target.Get(user)->ConstructionInfo); }

private:
    // For an inventory item this reads `ConstructionInfo` without a null check, so the item must
    // have work in progress. Buildings and technologies return before that point and don't need
    // it.
    static AllianceHelpRequestTypeId GetHelpType(const SceneObject& object) {
        if (object.IsBuilding()) return AllianceHelpRequestTypeId::Buildings;
        if (object.IsTechnology()) return AllianceHelpRequestTypeId::Technologies;
        return object.ConstructionInfo->IsDestruction ? AllianceHelpRequestTypeId::InventoryItemDismantling
                                                      : AllianceHelpRequestTypeId::InventoryItemUpgrade;
    }
};

// The upgrade of a skill. The skill itself carries the construction data, so both the running
// state and the times come from its `ConstructionInfo`.
class SkillBoost : public BoostOf<Skill> {
public:
    using BoostOf::BoostOf;
    BoostActionType Type() const override { return BoostActionType::Skill; }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Skills().OnChanged);
    }
    // `ConstructionInfo` is null for a skill without an upgrade, and it can also remain after the
    // work has ended. Hence both the pointer and its state are checked.
    bool IsRunning(const UserReadGuard& user) const override {
        const auto& construction = _target.Get(user)->ConstructionInfo;
        return construction && construction->IsInProgress();
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantSkillBoostPrice(*_target.Get(user));
    }
    // A skill whose type isn't found gets an empty name instead of failing, so a screen can still
    // show the rest of the job.
    String GetName(const UserReadGuard& user) const override {
        const auto type = _target.Get(user)->SkillType();
        return type ? LocalizedText::TextOf(type->Name) : String("");
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        return By(New<BuySkillBoostCmd>(_target, BoostItems{itemId}));
    }

protected:
    Times GetTimes(const UserReadGuard& user) const override { return TimesOf(_target.Get(user)->ConstructionInfo); }
};

// The research of a dragon ability. It differs from a skill in two ways: the alliance can help,
// and a feature setting can switch off the instant finish.
class AbilityBoost : public BoostOf<Ability> {
public:
    using BoostOf::BoostOf;
    BoostActionType Type() const override { return BoostActionType::DragonAbility; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Dragon().OnChanged);
    }
    bool IsRunning(const UserReadGuard& user) const override {
        const auto& construction = _target.Get(user)->ConstructionInfo;
        return construction && construction->IsInProgress();
    }
    /// On some servers, the player can't finish the research for gold but can still ask the alliance for help.
    bool CanBoost(const UserReadGuard& user) const override { return CanFinish() || CanAskForHelp(user); }
    // Returns null if the instant finish is switched off. A caller must check for this even after
    // `CanBoost` has returned true, because that method also accepts jobs for which only help is
    // possible.
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return CanFinish() ? user.Shop().GetInstantDragonAbilityBoostPrice(*_target.Get(user)) : nullptr;
    }
    String GetName(const UserReadGuard& user) const override {
        const auto type = _target.Get(user)->AbilityType();
        return type ? LocalizedText::TextOf(type->Name) : String("");
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        return By(New<BuyAbilityBoostCmd>(_target, BoostItems{itemId}));
    }
    bool CanAskForHelp(const UserReadGuard& user) const override {
        return user.Alliance().Help().IsDragonAbilityHelpAvailable(_target.Get(user));
    }
    Ref<JobCmd> AskForHelp() const override {
        // `Id()` is 64 bits wide for all jobs, while this command takes the type id of the ability
        // as a 32-bit number.
        return By(New<AddDragonAbilityAllianceHelpRequestCmd>(static_cast<int32_t>(Id()), /*important=*/false, ""));
    }

protected:
    Times GetTimes(const UserReadGuard& user) const override { return TimesOf(_target.Get(user)->ConstructionInfo); }

private:
    static bool CanFinish() { return Features()->Dragon->AbilityInstantEnabled; }
};

// A daily quest in progress. It has no construction data: its running state comes from `StateId`,
// and its times come from the quest itself.
class DailyQuestBoost : public BoostOf<QuestState> {
public:
    using BoostOf::BoostOf;
    BoostActionType Type() const override { return BoostActionType::DailyQuest; }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Quests().QuestStateChanged, _target.Get(user));
    }
    bool IsRunning(const UserReadGuard& user) const override {
        return _target.Get(user)->StateId == QuestStateId::InProgress;
    }
    /// A daily quest takes a fixed time and is completed at `TimeDeadline`. After this time, there is nothing left to
    /// speed up, even if the server hasn't confirmed the completion yet.
    bool CanBoost(const UserReadGuard& user) const override {
        // A quest without a deadline can be sped up. With a deadline of 10:00:00 the answer is
        // true at 09:59:59 and false from 10:00:00 on, although `IsRunning` can still be true
        // then.
        const auto& deadline = _target.Get(user)->TimeDeadline;
        return !deadline || *deadline > user.Normalization().Time();
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantDailyQuestPrice(*_target.Get(user));
    }
    String GetName(const UserReadGuard& user) const override {
        const auto quest = QuestsHelper::GetDailyQuest(*_target.Get(user));
        return quest ? LocalizedText::TextOf(quest->Name) : String("");
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        return By(New<BuyDailyBoostCmd>(_target, BoostItems{itemId}));
    }

protected:
    // Both values go through unchanged. If the deadline is missing, the base class returns neither
    // a remaining time nor a progress, while `CanBoost` still allows the boost.
    Times GetTimes(const UserReadGuard& user) const override {
        return {_target.Get(user)->TimeStarted, _target.Get(user)->TimeDeadline};
    }
};

// The upgrade of a troops tier. The job stores the tier id instead of a model reference, because
// the player may have no level data for the tier; `Find` looks it up for each query.
class TroopsTierBoost : public BoostState {
public:
    explicit TroopsTierBoost(int32_t tierId) : _tierId(tierId) {}
    BoostActionType Type() const override { return BoostActionType::TroopsTierUpgrade; }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.TroopsLevels().OnChanged);
    }
    bool IsRunning(const UserReadGuard& user) const override {
        const auto construction = Find(user);
        return construction && construction->IsInProgress();
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantObjectPrice(BoostTypeId::InstantTroopsTierUpgrade, _tierId);
    }
    // A tier has no name of its own here, so the first of its affected troop types lends its name.
    // The name is empty if the tier is unknown, has no troop types, or the first one isn't found.
    String GetName(const UserReadGuard&) const override {
        const auto tier = StaticData::Current()->GetTroopsTier(_tierId);
        const auto troops = tier && !tier->AffectedTroopsTypeIds.IsNullOrEmpty()
                                ? StaticData::GetObjectType(tier->AffectedTroopsTypeIds[0])
                                : nullptr;
        return troops ? LocalizedText::TextOf(troops->Name) : String("");
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        return By(New<BuyTroopsTierLevelBoostCmd>(_tierId, itemId));
    }

protected:
    int64_t Id() const override { return _tierId; }
    Times GetTimes(const UserReadGuard& user) const override { return TimesOf(Find(user)); }

private:
    // Returns null both when the player has no data for the tier and when no construction is
    // stored. `IsRunning` treats that as not running, and `TimesOf` turns it into empty times.
    Ref<ConstructionObjInfo> Find(const UserReadGuard& user) const {
        const auto level = user.TroopsLevels().GetLevelInfo(_tierId);
        return level ? level->ConstructionInfo : nullptr;
    }
    const int32_t _tierId;
};

/// The upgrade of a tower. The player speeds it up by donating resources to the tower.
class TowerBoost : public BoostOf<Location> {
public:
    using Fortification = std::optional<TowerFortificationTypeId>;
    // Without a fortification the job is the upgrade of the tower itself. Nearly every method
    // below branches on this one optional value, which is fixed at construction.
    TowerBoost(const UserRef<Location>& tower, Fortification fortification)
        : BoostOf(tower), _fortification(fortification) {}
    BoostActionType Type() const override {
        return _fortification ? BoostActionType::FortificationUpgrading : BoostActionType::TowerUpgrading;
    }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Locations().LocationsChanged);
    }
    bool IsRunning(const UserReadGuard& user) const override {
        const auto& tower = *_target.Get(user);
        return _fortification ? user.Locations().IsFortificationInProgress(tower, *_fortification)
                              : user.Locations().IsTowerInProgress(tower);
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        const auto& tower = *_target.Get(user);
        // A trial member of the alliance gets no price for the tower itself, but does get one for
        // a fortification. Null therefore means that this player can't pay for the upgrade.
        if (!_fortification && user.Alliance().UserIsTrial()) return nullptr;
        // The fortification is dereferenced without a check, so it must exist on the tower when
        // its price is requested. `GetTimes` is more tolerant and returns empty times for a
        // missing one.
        const auto price = _fortification ? user.Shop().GetTowerFortificationBoostPrice(
                                                *LocationWrapper::GetFortification(tower, *_fortification))
                                          : user.Shop().GetTowerBoostUpgradePrice(tower);
        // In the last seconds of an upgrade, the price is rounded to 0. But a donation of 0 wouldn't finish the
        // upgrade, so the player pays at least 1 gold.
        return price->ThresholdMin(*Resources::FromGoldMoney(1));
    }
    String GetName(const UserReadGuard&) const override {
        // Names a fortification by its type, and a tower by the player's note for the location.
        // The call must stay qualified: the notes are looked up by location id, for example 57,
        // whereas the overridden `Id()` would return 5700.
        return _fortification ? FortificationInfoContext::GetName(*_fortification)
                              : LocationsHelper::GetLocationName(AppModel::LocationNotes()[BoostOf::Id()]);
    }
    // Towers have items of their own kind, recognised by their data block. The layer and the saved
    // seconds play no part, and `Shop` names the matching category.
    bool Takes(const UserReadGuard&, const BlackMarketItem& item) const override {
        return item.BoostTowerUpgradeData != nullptr;
    }
    Categories Shop(const UserReadGuard&) const override { return Categories::EmitterBoosts; }
    // An item leads to a single command for both kinds of upgrade. Without an item, the current
    // price is donated, and the tower and its fortifications have separate commands for that.
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        const auto user = AppModel::ReadUser();
        const int64_t id = _target.Get(user)->Id;
        if (itemId) return By(New<BoostTowerUpgradeCmd>(id, _fortification, BlackMarketItemId{*itemId}));
        // Calculated again at this moment, since it changes as the upgrade proceeds. It is
        // dereferenced below, so call this without an item only if `GetPrice` has returned a price
        // for the player.
        const auto price = GetPrice(user);
        if (_fortification)
            return By(New<ContributeFortificationResourcesCmd>(id, *price, *_fortification, /*startUpgrade=*/false));
        return By(New<ContributeResourcesCmd>(id, *price, /*startUpgrade=*/false));
    }

protected:
    /// Returns an id for the upgrade of the tower or of one of its fortifications. Each of them needs a different id.
    int64_t Id() const override {
        // There are fewer than 100 types of fortifications, so the ids of two towers never overlap.
        constexpr int64_t IdsPerTower = 100;
        // For tower 57, fortification type 3 gives 57 * 100 + 3 = 5703, and the tower itself gives
        // 5700. The value 0 stands for the tower, so a fortification type needs a value from 1 to
        // 99 to keep the ids distinct.
        return BoostOf::Id() * IdsPerTower + static_cast<int64_t>(_fortification.value_or(TowerFortificationTypeId{}));
    }
    /// Returns the begin and the end of the upgrade.
    Times GetTimes(const UserReadGuard& user) const override {
        // The times of a tower upgrade are in its tower data, those of a fortification in the
        // fortification itself. A fortification that the tower doesn't have yields empty times.
        const auto& tower = *_target.Get(user);
        if (!_fortification)
            return {tower.GameData->TowerData->UpgradeStartTime, tower.GameData->TowerData->UpgradeFinishTime};
        const auto part = LocationWrapper::GetFortification(tower, *_fortification);
        return part ? Times{part->StartUpgradeTime, part->FinishUpgradeTime} : Times();
    }

private:
    const Fortification _fortification;
};

/// The construction or repair of an outpost. A repair can also be paid with screws. If an outpost is damaged during its
/// construction, the repair comes first. The construction then continues as a new job.
class ExternalBuildingBoost : public BoostState {
public:
    // Whether the job is a repair is decided once, from the state of the outpost at construction.
    // A job created before damage occurs therefore can't turn into the repair job.
    explicit ExternalBuildingBoost(int32_t buildingId)
        : _buildingId(buildingId), _isRepair(IsBroken(AppModel::ReadUser())) {}
    BoostActionType Type() const override { return BoostActionType::ExternalBuilding; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.ExternalBuildings().OnChanged);
    }
    bool IsRunning(const UserReadGuard& user) const override {
        // Ends the job when the outpost changes between damaged and intact, even though a finish
        // time still exists. Example: `_isRepair` is false and the outpost gets damaged;
        // `IsBroken` is now true, the values differ, and the construction job no longer runs. The
        // repair needs a new state object.
        return IsBroken(user) == _isRepair && GetTimes(user).Finish.has_value();
    }
    // Needs the feature setting and an outpost that still exists. A robot is excluded only while
    // it is broken, so its construction can still be sped up.
    bool CanBoost(const UserReadGuard& user) const override {
        const auto building = user.ExternalBuildings().GetBuildingById(_buildingId);
        // The repair of a robot can't be sped up.
        return Features()->ExternalSlots->ExternalBuildingInstantEnabled && building &&
               !(building->IsBroken && ExternalBuildingTypeIdExtensions::IsRobot(building->TypeId));
    }
    // Looks at the current damage and not at `_isRepair`. An outpost that no longer exists counts
    // as not becoming free.
    bool BecomesFree() const override {
        const auto building = AppModel::ReadUser().ExternalBuildings().GetBuildingById(_buildingId);
        return building && !building->IsBroken;
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantObjectPrice(BoostTypeId::InstantExternalBuilding, _buildingId);
    }
    String GetName(const UserReadGuard& user) const override {
        const auto building = user.ExternalBuildings().GetBuildingById(_buildingId);
        return building && building->Type() ? LocalizedText::TextOf(building->Type()->Name) : String("");
    }
    // Returns 0 unless the outpost is damaged and has a finish time. A result of 0 thus also
    // covers the jobs for which paying with screws isn't offered, so check for it before calling
    // `BoostWithScrews`.
    double GetScrewsPrice(const UserReadGuard& user) const override {
        const auto building = user.ExternalBuildings().GetBuildingById(_buildingId);
        const auto finish = GetTimes(user).Finish;
        return building && building->IsBroken && finish
                   ? user.Shop().GetInstantExternalBuildingBoostScrewsPrice(*finish)
                   : 0;
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        return By(New<BuyExternalBuildingBoostCmd>(_buildingId, /*forScrews=*/false, BoostItems{itemId}));
    }
    // Uses the same command as `Boost` with the flag for screws set, and without an item. The
    // price isn't checked here.
    Ref<JobCmd> BoostWithScrews() const override {
        return By(New<BuyExternalBuildingBoostCmd>(_buildingId, /*forScrews=*/true));
    }

protected:
    int64_t Id() const override { return _buildingId; }
    Times GetTimes(const UserReadGuard& user) const override {
        const auto building = user.ExternalBuildings().GetBuildingById(_buildingId);
        if (!building) return {};
        auto times = TimesOf(building->ConstructionInfo);
        // The player can put an outpost into storage while it is under construction. The construction continues later,
        // and then `times.Start` can be wrong. So calculate the start from the end. For repairs and deployments,
        // `times.Start` is always right.
        const bool isConstruction = !building->IsBroken && !building->IsDeploying;
        // Returns the stored times if there is nothing to correct. A finish time can only come
        // from an existing `ConstructionInfo`, so this check also protects the access to its level
        // below.
        if (!isConstruction || !building->Type() || !times.Finish) return times;
        // `ConstructionInfo->Level` is the level reached so far, and the work leads to the next
        // one. At level 2, the duration is taken from level 3.
        const auto nextLevel = building->Type()->GetLevelInfo(building->ConstructionInfo->Level + 1);
        // With a finish at 14:00 and 90 minutes for the next level, the start becomes 12:30. At
        // 13:30 the base class then shows 1 - 30 / 90, about 0.67. If the next level isn't found,
        // the stored start remains.
        if (nextLevel) times.Start = times.Finish->AddMinutes(-nextLevel->ConstructionMinutes);
        return times;
    }

private:
    /// Returns true if the outpost is damaged now. Returns false if it doesn't exist any more.
    bool IsBroken(const UserReadGuard& user) const {
        const auto building = user.ExternalBuildings().GetBuildingById(_buildingId);
        return building && building->IsBroken;
    }

    const int32_t _buildingId;
    const bool _isRepair;  // true if this job is a repair, and false if it is a construction or an upgrade
};

// The time a dead general waits for revival. The general is looked up by id for each query, and a
// general who isn't found has empty times and so no running job.
class GeneralRevival : public BoostState {
public:
    GeneralRevival(int64_t generalId, Action<> onRevived) : _generalId(generalId), _onRevived(std::move(onRevived)) {}
    BoostActionType Type() const override { return BoostActionType::GeneralRevival; }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Generals().OnChanged);
    }
    // Compares the time itself, since `DeadUntil` can still hold a moment in the past. The job
    // ends as soon as that moment is reached.
    bool IsRunning(const UserReadGuard& user) const override {
        const auto until = GetTimes(user).Finish;
        return until && *until > user.Normalization().Time();
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetGeneralRevivePrice(_generalId);
    }
    String GetName(const UserReadGuard& user) const override {
        const auto general = user.Generals().Get(_generalId);
        return general ? GeneralsHelper::GetGeneralName(general->TypeId) : String("");
    }
    // Accepts items by their revival data alone, without the time and layer rules of the base
    // class. `Shop` leads to the category for generals accordingly.
    bool Takes(const UserReadGuard&, const BlackMarketItem& item) const override {
        return item.GeneralReviveBoostData != nullptr;
    }
    Categories Shop(const UserReadGuard&) const override { return Categories::Generals; }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        // An item goes into a command without the callback. Only the paid revival below passes on
        // `_onRevived`, so a caller can't rely on the callback after using an item.
        if (itemId) return By(New<BoostGeneralRevivalCmd>(_generalId, BlackMarketItemId{*itemId}, 1));
        return By(New<ReviveGeneralCmd>(_generalId), _onRevived);
    }

protected:
    int64_t Id() const override { return _generalId; }
    Times GetTimes(const UserReadGuard& user) const override {
        const auto general = user.Generals().Get(_generalId);
        return general ? Times{general->DeadFrom, general->DeadUntil} : Times();
    }

private:
    const int64_t _generalId;
    const Action<> _onRevived;
};

// Both `Takes` and `Shop` of `TrainingBoost` ask this one function. They have to agree, otherwise
// the shop would offer items that the training doesn't accept.
bool HasSpecialItemsForTraining() { return Features()->Shop->SpecialBoostsForTroopsEnabled; }

/// Base class for jobs that train troops.
template <class Base>
class TrainingBoost : public Base {
public:
    using Base::Base;
    // Defined here once for a single order and for a whole queue, so neither of the two classes
    // below repeats it.
    bool BecomesFree() const override { return false; }
    // Listens to the orders and also to the troops, as progress in training can show up in either
    // of them.
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
        subscriber.Enable(user.Troops().OnTroopsChanged);
    }
    // With the setting on, ordinary time items are refused and only the special training items
    // count. With it off, the rule of `Base` applies, including its check of the layer.
    bool Takes(const UserReadGuard& user, const BlackMarketItem& item) const override {
        return HasSpecialItemsForTraining() ? item.ItemTypeId() == BlackMarketItemTypeId::TroopsHiringBoostItems
                                            : Base::Takes(user, item);
    }
    Categories Shop(const UserReadGuard& user) const override {
        return HasSpecialItemsForTraining() ? Categories::TroopsHiringBoosts : Base::Shop(user);
    }
};

// Combines two layers: `BoostOf` supplies the target and its id, and `TrainingBoost` adds the
// events, items and shop category of training.
class TroopsOrderBoost : public TrainingBoost<BoostOf<TroopsOrder>> {
public:
    using TrainingBoost::TrainingBoost;
    BoostActionType Type() const override { return BoostActionType::TroopsOrder; }
    // Asks the factory instead of the order, because an order that is still waiting in the queue
    // exists in the model without being in training.
    bool IsRunning(const UserReadGuard& user) const override {
        return user.Troops().Factory().GetOrdersInProgress().Contains(_target.Get(user));
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantTroopsOrderPrice(_target.Get(user));
    }
    String GetName(const UserReadGuard& user) const override {
        return LocalizedText::TextOf(StaticData::GetObjectType(_target.Get(user)->TypeId)->Name);
    }
    // Shows the finished part of the order. With 50 troops in total and 20 pending, the text is
    // "(30/50)".
    String GetCount(const UserReadGuard& user) const override {
        const auto& order = *_target.Get(user);
        return Format("({0}/{1})", order.TotalCount - order.PendingCount, order.TotalCount);
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        // Paying finishes the order at once, and an item does so if it covers the remaining time.
        // Just these two cases ask the command for a notification; an item that merely shortens
        // the training doesn't.
        const bool isFinished = !itemId || SavesRemainingTime(*itemId);
        return By(New<BuyTroopsOrderBoostCmd>(_target, /*sendNotification=*/isFinished, BoostItems{itemId}));
    }

protected:
    /// An order usually contains many troops, which are trained one after another. Returns when the training of the
    /// first ones began, and when that of the last ones will end.
    Times GetTimes(const UserReadGuard& user) const override {
        // The factory knows the remaining time and not the end, so the finish is built as now plus
        // that time. `GetLeftTime` subtracts now again and gets the remaining time back. Without a
        // remaining time the finish stays empty, and so do the values derived from it.
        const auto& factory = user.Troops().Factory();
        const auto remainingTime = factory.GetOrderTotalTimeLeft(_target.Get(user), /*includeWaiting=*/false);
        std::optional<DateTime> finishTime;
        if (remainingTime) finishTime = user.Normalization().Time() + *remainingTime;
        return {factory.GetOrderTotalStartTime(_target.Get(user)), finishTime};
    }

private:
    /// Returns true if the item finishes the whole order.
    bool SavesRemainingTime(int32_t itemId) const {
        // If the remaining time is unknown, the result is false. With 540 s left, an item of 600 s
        // returns true; with 601 s left, it returns false. The item must exist and have
        // `BoostData`, as neither is checked.
        const auto remainingTime = GetLeftTime(AppModel::ReadUser());
        const auto item = StaticData::Current()->BlackMarketData->GetType(itemId);
        return remainingTime && TimeSpan::FromSeconds(item->BoostData->TimeSeconds) >= *remainingTime;
    }
};

/// The training of all orders of a troops group. Only the total remaining time of the orders is known.
class TroopsQueueBoost : public TrainingBoost<BoostState> {
public:
    // Works on the id of the group, so orders that are added or finished later are included in
    // each new query.
    explicit TroopsQueueBoost(int32_t groupId) : _groupId(groupId) {}
    BoostActionType Type() const override { return BoostActionType::TroopsQueue; }
    bool IsRunning(const UserReadGuard& user) const override {
        return user.Troops().Factory().GetOrders(_groupId).Count() > 0;
    }
    // Replaces the calculation of the base class, because there is no single finish time to
    // subtract from. Whether finished troops must be claimed is passed along, since it affects how
    // the orders of the queue follow each other.
    std::optional<TimeSpan> GetLeftTime(const UserReadGuard& user) const override {
        return BoostsHelper::GetTotalQueueTime(user, user.Troops().Factory().GetOrders(_groupId),
                                               TroopsFactoryWrapper::MustClaimTroops());
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantTroopsQueuePrice(user.Troops().Factory().GetOrders(_groupId));
    }
    String GetName(const UserReadGuard&) const override { return Localized("forms-unitShop-queueTab-total"); }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        // The orders announce their end only if they weren't finished early.
        return By(New<BuyTroopsQueueBoostCmd>(_groupId, BoostItems{itemId}), [groupId = _groupId] {
            // Opens a new guard with write access, as the notification changes the player's state.
            // The group id is copied into the callback, so the callback doesn't depend on this
            // object still existing.
            auto user = AppModel::EditUser();
            const auto isInTraining = [](const auto& order) { return order->PendingCount > 0; };
            // Checks the orders again, because an item may have shortened the training without
            // ending it. With pending counts of 0 and 5 nothing is sent; with 0 and 0, or with no
            // orders left, one notification covers the whole queue.
            if (!user.Troops().Factory().GetOrders(groupId).Any(isInTraining))
                user.Notifications().Enqueue(New<EntireTrainingOrderCompletedNotification>());
        });
    }

protected:
    int64_t Id() const override { return _groupId; }

private:
    const int32_t _groupId;
};

/// The healing of wounded troops. No items can speed it up.
class HealingBoost : public BoostState {
public:
    explicit HealingBoost(int64_t healingId) : _healingId(healingId) {}
    // Having no type means that `Form` returns `None`. Healing can still be finished for the price
    // from `GetPrice`.
    BoostActionType Type() const override { return BoostActionType::None; }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Troops().OnTroopsChanged);
    }
    // A healing that has ended may be gone from the hospital. A missing entry therefore means that
    // the job is over.
    bool IsRunning(const UserReadGuard& user) const override {
        const auto healing = user.Hospital().GetHealing(_healingId);
        return healing && healing->ConstructionInfo->IsInProgress();
    }
    // Call this only while the healing exists, for example after `IsRunning` has returned true.
    // Unlike in `IsRunning` and `GetTimes`, the result of the lookup is dereferenced directly.
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantHealingBoostPrice(*user.Hospital().GetHealing(_healingId));
    }
    // Refusing all items also makes `HasItems` return false, so no separate override is needed for
    // that.
    bool Takes(const UserReadGuard&, const BlackMarketItem&) const override { return false; }
    // The parameter is ignored: any call finishes the healing for the price.
    Ref<JobCmd> Boost(std::optional<int32_t>) const override { return By(New<BuyTroopsHealingBoostCmd>(_healingId)); }

protected:
    int64_t Id() const override { return _healingId; }
    Times GetTimes(const UserReadGuard& user) const override {
        const auto healing = user.Hospital().GetHealing(_healingId);
        return healing ? TimesOf(healing->ConstructionInfo) : Times();
    }

private:
    const int64_t _healingId;
};

/// A research in the alliance's city. No items can speed it up.
class CityTechnologyBoost : public BoostState {
public:
    // Stores the type id and not a reference, because the research belongs to the alliance and not
    // to the player's own objects.
    explicit CityTechnologyBoost(int32_t typeId) : _typeId(typeId) {}
    BoostActionType Type() const override { return BoostActionType::None; }
    bool BecomesFree() const override { return false; }
    // Listens to the alliance city, so the job is also refreshed by changes that other members
    // cause.
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.Enable(user.Alliance().City().Technology().OnChanged);
    }
    bool IsRunning(const UserReadGuard& user) const override {
        const auto technology = Find(user);
        return technology && technology->InProgress();
    }
    // Requires that the research exists in the alliance city, since the result of `Find` is
    // dereferenced. `IsRunning` tests this and returns false if there is none.
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        return user.Shop().GetInstantAllianceTechPrice(*Find(user));
    }
    // The name comes from the static data and not from the alliance, so it is available even if
    // `Find` returns null.
    String GetName(const UserReadGuard&) const override {
        const auto type = StaticData::Current()->AllianceCityData->GetTechnologyType(_typeId);
        return type ? LocalizedText::TextOf(type->Name) : String("");
    }
    bool Takes(const UserReadGuard&, const BlackMarketItem&) const override { return false; }
    Ref<JobCmd> Boost(std::optional<int32_t>) const override { return By(New<BoostTechnologyUpgradeCmd>(_typeId)); }

protected:
    int64_t Id() const override { return _typeId; }
    Times GetTimes(const UserReadGuard& user) const override {
        const auto technology = Find(user);
        return technology ? TimesOf(technology->ConstructionObjInfo) : Times();
    }

private:
    // Can return null, for example when the alliance city has no entry for this type. `IsRunning`
    // and `GetTimes` handle that case.
    Ref<const AllianceCityTechnology> Find(const UserReadGuard& user) const {
        return user.Alliance().City().Technology()[_typeId];
    }

    const int32_t _typeId;
};

/// A march. Items make it faster on the way to the target and on the way back. On the way back, the player can also pay
/// to bring the troops home immediately.
class UnitBoost : public BoostOf<Unit> {
public:
    // The direction is fixed at construction. When the troops turn around, this job ends and the
    // way home needs a new state object, with other items, another price and another command.
    explicit UnitBoost(const UserRef<Unit>& unit)
        : BoostOf(unit), _isForward(unit.Get(AppModel::ReadUser())->StateMovingForward != nullptr) {}
    BoostActionType Type() const override { return BoostActionType::UnitsMoving; }
    bool BecomesFree() const override { return false; }
    void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const override {
        subscriber.EnableForUnits(user);
    }
    bool IsRunning(const UserReadGuard& user) const override {
        const auto& unit = *_target.Get(user);
        // The state for the stored direction must still exist, and the march must not have reached
        // 100 percent. A missing progress is treated as 0, so such a march counts as running.
        return (_isForward ? unit.StateMovingForward : unit.StateMovingBack) && unit.Progress().value_or(0) != 100;
    }
    // The unit knows its remaining time itself, so this bypasses `GetTimes`, as does `GetProgress`
    // below.
    std::optional<TimeSpan> GetLeftTime(const UserReadGuard& user) const override {
        return _target.Get(user)->LeftTime();
    }
    std::optional<double> GetProgress(const UserReadGuard& user) const override {
        const auto progress = _target.Get(user)->Progress();
        // The unit reports percent, while this class uses fractions: 45 becomes 0.45. A missing
        // progress is passed on as missing and doesn't become 0.
        return progress ? std::optional(*progress / 100.0) : std::nullopt;
    }
    Ref<Resources> GetPrice(const UserReadGuard& user) const override {
        // Null on the way to the target, because only the way home can be finished for a price.
        // Callers must treat null as no such offer.
        return _isForward ? nullptr : user.Shop().GetInstantUnitReturnPrice(*_target.Get(user));
    }
    String GetName(const UserReadGuard& user) const override {
        return Localized(TroopsLocalizationHelper::GetMovingUnitOrderIdTitle(*_target.Get(user)));
    }
    // Both directions use ordinary boost items but need different effects. An item with factor 0.5
    // and 0 s works only on the way out, and one with 600 s and factor 0 only on the way home.
    bool Takes(const UserReadGuard& user, const BlackMarketItem& item) const override {
        if (item.ItemTypeId() != BlackMarketItemTypeId::BoostItems || !item.BoostData) return false;
        const auto& boost = *item.BoostData;
        if (boost.ApplicableForLayer == SceneLayer::Future) return false;
        if (!_isForward) return boost.TimeSeconds > 0;
        // On the way out the item must change the speed. If troops of allies march along, it must
        // also be marked as usable for them, otherwise a single item could not speed up the whole
        // march.
        return boost.TimeFactor > 0 && (boost.ApplicableForSupportTroops || !HasSupport(user));
    }
    // On the way home the choice of the base class applies. A march has the default layer, so that
    // choice is `BoostsSendingTroops`.
    Categories Shop(const UserReadGuard& user) const override {
        return _isForward ? Categories::UnitTravelBoost : BoostOf::Shop(user);
    }
    /// Returns true if the player can speed up the march. In the last seconds this isn't possible, because the troops
    /// would arrive before the server receives the command.
    bool CanBoost(const UserReadGuard& user) const override {
        const auto shortestTime = TimeSpan::FromSeconds(3);
        const auto& unit = *_target.Get(user);
        const auto& movement = _isForward ? unit.StateMovingForward : unit.StateMovingBack;
        // Excludes marches without a target player, whose id is 0, and marches to the player's own
        // places.
        const bool hasTarget = unit.TargetUserId != 0 && unit.TargetUserId != user.Id();
        if (!Features()->MovementBoostsEnabled || unit.OwnerUserId != user.Id() || !hasTarget) return false;
        // `movement` is null if the troops aren't moving in the stored direction, for example
        // after they have arrived. A march that is already being cancelled is refused too.
        if (!movement || movement->Cancelling) return false;
        // Uses the server clock instead of the time of the player's state, because the server
        // decides whether the command arrives in time. With exactly 3 s left the boost is refused,
        // and with 4 s it passes.
        if (movement->ArrivalTime - AppModel::ServerTime().UtcNow() <= shortestTime) return false;
        // Nothing more is required on the way home, since the player can pay there even without an
        // item.
        if (!_isForward) return true;
        const bool isCaravan = unit.TradingPayload != nullptr;
        // Trade caravans can't be sped up on the way out. A march with troops of allies also needs
        // a suitable item that is owned or for sale, as many items don't apply to it. A march
        // without them passes, and `GetOffer` then tells the player if items are missing.
        return !isCaravan && (!HasSupport(user) || HasUsableItem(user));
    }
    Ref<JobCmd> Boost(std::optional<int32_t> itemId) const override {
        // No item means paying for the immediate return, whatever the direction. Call it this way
        // only for troops on the way home; for the way out `GetPrice` returns null.
        if (!itemId) return By(New<UnitReturnInstantlyCmd>(_target));
        if (!_isForward) return By(New<UnitReturnBoostCmd>(_target, *itemId));
        return By(New<ApplyMovementBoostCmd>(_target, *itemId));
    }
    // Returns a text only on the way out and only if the player owns no suitable item. Items that
    // are merely for sale don't prevent it, because `HasItems` counts owned ones.
    String GetOffer(const UserReadGuard& user) const override {
        if (!_isForward || HasItems(user)) return "";
        return Localized("forms-unitMovingProgressControl-boostSendingTroopsDoesNotExist");
    }
    // Returns at most one warning, for troops on the way out. It doesn't block the boost:
    // `CanBoost` doesn't look at shields at all.
    String GetWarning(const UserReadGuard& user) const override {
        if (!_isForward) return "";
        const auto& unit = *_target.Get(user);
        const auto order = unit.TroopsPayload ? unit.TroopsPayload->Order : TroopsOrderId::None;
        // The shield is looked up by the id of the target player, so the check is limited to
        // targets on the map that are a player or location and not one of the external slots.
        const auto isTargetUnder = [&](EffectTypeId type) {
            return unit.TargetTypeId == MapObjectTypeId::UserOrLocation && !unit.TargetExternalSlotId &&
                   ShieldHelper::IsUnderShield(unit.TargetUserId, type);
        };
        // The order of the checks sets the priority: a shield that matches the order comes before
        // the warning about time. Full protection matters for aggressive orders and the
        // intelligence protection for scouting, so a shield of the other kind gives no warning.
        const char* key = nullptr;
        if (ShieldHelper::IsAggressiveOrder(order) && isTargetUnder(EffectTypeId::UserFullProtection))
            key = "controls-alertPopup-targetUnderFullProtection";
        else if (order == TroopsOrderId::Intelligence && isTargetUnder(EffectTypeId::UserProtectionIntelligence))
            key = "controls-alertPopup-targetUnderIntelligenceProtection";
        else if (!unit.EnoughTimeForBoost())
            key = "forms-unitMovingProgressControl-boostSendingTroopsTimeWarning";
        return key ? Localized(key) : String("");
    }

private:
    /// Returns true if troops of allies take part in the march.
    bool HasSupport(const UserReadGuard& user) const {
        // A march without a troops payload has no allied troops either, so the missing payload
        // simply gives false.
        const auto& payload = _target.Get(user)->TroopsPayload;
        return payload && payload->HasSupport();
    }
    /// Returns true if the player owns or can buy an item that makes the march faster.
    bool HasUsableItem(const UserReadGuard& user) const {
        // Wider than `HasItems`, as an item with a price counts even if the player owns none. The
        // cheap test with `Takes` comes first, and the inventory is consulted only for items
        // without a price.
        return StaticData::Current()->BlackMarketData->Items.Any([&](const auto& item) {
            return Takes(user, *item) && (item->HasPrice() || user.BlackMarket().HasItems(item->Id));
        });
    }

    const bool _isForward;  // false if the troops are on the way home
};

}

// The overloads of `For` take references to objects in the player's state. The object must still
// exist at the call, because the constructor of `BoostOf` reads its id.
Ref<BoostState> BoostState::For(const UserRef<SceneObject>& object) { return New<SceneObjectBoost>(object); }
Ref<BoostState> BoostState::For(const UserRef<Unit>& unit) { return New<UnitBoost>(unit); }
Ref<BoostState> BoostState::For(const UserRef<QuestState>& quest) { return New<DailyQuestBoost>(quest); }
Ref<BoostState> BoostState::For(const UserRef<Ability>& ability) { return New<AbilityBoost>(ability); }
Ref<BoostState> BoostState::For(const UserRef<Skill>& skill) { return New<SkillBoost>(skill); }
Ref<BoostState> BoostState::For(const UserRef<TroopsOrder>& order) { return New<TroopsOrderBoost>(order); }
// An empty `fortification` selects the tower itself. The two kinds of jobs have different ids, so
// they can exist side by side for one tower.
Ref<BoostState> BoostState::For(const UserRef<Location>& tower, std::optional<TowerFortificationTypeId> fortification) {
    return New<TowerBoost>(tower, fortification);
}
// The callback is moved through to the job and kept until a paid revival uses it.
Ref<BoostState> BoostState::ForGeneral(int64_t generalId, Action<> onRevived) {
    return New<GeneralRevival>(generalId, std::move(onRevived));
}
// The factories from here on take plain ids. Nothing is required to exist at the call; the jobs
// look up their data when they are queried.
Ref<BoostState> BoostState::ForTroopsTier(int32_t tierId) { return New<TroopsTierBoost>(tierId); }
Ref<BoostState> BoostState::ForTroopsQueue(int32_t troopsGroupId) { return New<TroopsQueueBoost>(troopsGroupId); }
// Create a new state after the outpost has been damaged or repaired, because the constructor
// records which of the two jobs this is.
Ref<BoostState> BoostState::ForExternalBuilding(int32_t buildingId) { return New<ExternalBuildingBoost>(buildingId); }
Ref<BoostState> BoostState::ForHealing(int64_t healingId) { return New<HealingBoost>(healingId); }
Ref<BoostState> BoostState::ForCityTechnology(int32_t typeId) { return New<CityTechnologyBoost>(typeId); }

}
