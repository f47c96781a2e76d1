#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"
#include "model/player/UserRef.h"
#include "screens/boosts/JobCmd.h"

namespace vantrel {

class Ability;
class BlackMarketItem;
class ConstructionObjInfo;
class Location;
class QuestState;
class RefreshableContextSubscriber;
class Resources;
class SceneObject;
class Skill;
class TroopsOrder;
class Unit;
class UserReadGuard;
enum class Categories : int32_t;
enum class FormType : int32_t;
enum class SceneLayer : int32_t;
enum class TowerFortificationTypeId : int32_t;

VANTREL_ENUM(BoostActionType, int32_t,
    None = 0, Building = 1, Technology = 2, TroopsOrder = 3, TroopsQueue = 4, Skill = 5, InventoryItem = 6,
    DragonAbility = 7, DailyQuest = 8, UnitsMoving = 9, EmitterUpgrading = 10, FortificationUpgrading = 11,
    ExternalBuilding = 12, TroopsTierUpgrade = 13, GeneralRevival = 14)

/// Something that takes time and can be had sooner, for gold or with items. `JobContext` shows it on any screen. Each
/// kind has a form of its own, which is opened with it:
///
///     const auto march = BoostState::For(unit);
///     AppViewModel::Forms()->Open(march->Form(), march);
class BoostState : public Object {
public:
    static Ref<BoostState> For(const UserRef<SceneObject>& object);
    static Ref<BoostState> For(const UserRef<Unit>& unit);
    static Ref<BoostState> For(const UserRef<QuestState>& quest);
    static Ref<BoostState> For(const UserRef<Ability>& ability);
    static Ref<BoostState> For(const UserRef<Skill>& skill);
    static Ref<BoostState> For(const UserRef<TroopsOrder>& order);
    /// A tower, or one of its fortifications.
    static Ref<BoostState> For(const UserRef<Location>& tower, std::optional<TowerFortificationTypeId> fortification);
    static Ref<BoostState> ForTroopsTier(int32_t tierId);
    static Ref<BoostState> ForTroopsQueue(int32_t troopsGroupId);
    static Ref<BoostState> ForExternalBuilding(int32_t buildingId);
    static Ref<BoostState> ForHealing(int64_t healingId);
    /// Of the alliance's city.
    static Ref<BoostState> ForCityTechnology(int32_t typeId);
    /// Of a dead one. `onRevived` comes when gold brought him back.
    static Ref<BoostState> ForGeneral(int64_t generalId, Action<> onRevived = nullptr);

    virtual BoostActionType Type() const = 0;
    FormType Form() const;
    /// Both are about one thing.
    bool IsSame(const BoostState& other) const { return Type() == other.Type() && Id() == other.Id(); }

    /// To what changes it.
    virtual void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const = 0;
    virtual bool IsRunning(const UserReadGuard& user) const = 0;
    virtual std::optional<TimeSpan> GetLeftTime(const UserReadGuard& user) const;
    /// From 0 to 1.
    virtual std::optional<double> GetProgress(const UserReadGuard& user) const;
    virtual SceneLayer GetObjectSceneLayer(const UserReadGuard& user) const;
    /// Some things have to be waited for.
    virtual bool CanBoost(const UserReadGuard&) const { return true; }
    /// In its last minutes.
    virtual bool BecomesFree() const { return true; }
    /// Of having it at once. Null when gold can't do that.
    virtual Ref<Resources> GetPrice(const UserReadGuard& user) const = 0;
    /// In screws; 0 when those can't be used.
    virtual double GetScrewsPrice(const UserReadGuard&) const { return 0; }
    /// What it is called, where the form tells.
    virtual String GetName(const UserReadGuard&) const { return ""; }
    virtual String GetCount(const UserReadGuard&) const { return ""; }

    /// Whether an item helps here.
    virtual bool Takes(const UserReadGuard& user, const BlackMarketItem& item) const;
    /// The player has such an item.
    bool HasItems(const UserReadGuard& user) const;
    /// Where more of them are sold.
    virtual Categories Shop(const UserReadGuard& user) const;
    /// Leads the player there, where only items help and he has none; "" for nothing.
    virtual String GetOffer(const UserReadGuard&) const { return ""; }

    // Commands for the `Do` of a context.

    /// With an item, or for gold.
    virtual Ref<JobCmd> Boost(std::optional<int32_t> itemId = {}) const = 0;
    /// What the player is asked before he uses an item; "" for nothing.
    virtual String GetWarning(const UserReadGuard&) const { return ""; }
    /// Null when those can't be used.
    virtual Ref<JobCmd> BoostWithScrews() const { return nullptr; }
    /// Whether the alliance can be asked to help now.
    virtual bool CanAskForHelp(const UserReadGuard&) const { return false; }
    virtual Ref<JobCmd> AskForHelp() const { return nullptr; }

protected:
    /// Among those of its type.
    virtual int64_t Id() const = 0;
    template <class TCmd>
    Ref<JobCmd> By(const Ref<TCmd>& cmd, const Action<>& onOk = nullptr) const {
        return New<JobCmd>(Ref<const BoostState>(this), cmd, onOk);
    }

    struct Times {
        std::optional<DateTime> Start, Finish;
    };
    static Times TimesOf(const Ref<ConstructionObjInfo>& construction);
    virtual Times GetTimes(const UserReadGuard&) const { return {}; }
};

}
