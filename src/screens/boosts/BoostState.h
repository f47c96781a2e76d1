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
    DragonAbility = 7, DailyQuest = 8, UnitsMoving = 9, TowerUpgrading = 10, FortificationUpgrading = 11,
    ExternalBuilding = 12, TroopsTierUpgrade = 13, GeneralRevival = 14)

/// A job that takes time, such as a construction, a march or a research. The player can speed it up with gold or with
/// items. `JobContext` shows the job on any screen. Each type of job also has its own screen:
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
    /// Returns the upgrade of one of the tower's fortifications, or of the tower itself if `fortification` is null.
    static Ref<BoostState> For(const UserRef<Location>& tower, std::optional<TowerFortificationTypeId> fortification);
    static Ref<BoostState> ForTroopsTier(int32_t tierId);
    static Ref<BoostState> ForTroopsQueue(int32_t troopsGroupId);
    static Ref<BoostState> ForExternalBuilding(int32_t buildingId);
    static Ref<BoostState> ForHealing(int64_t healingId);
    /// Returns the research of a technology of the alliance's city.
    static Ref<BoostState> ForCityTechnology(int32_t typeId);
    /// Returns the revival of a dead general. Generals revive after a waiting time. Items shorten this time, and the
    /// player can also pay to revive the general immediately. `onRevived` is called only after such a payment.
    static Ref<BoostState> ForGeneral(int64_t generalId, Action<> onRevived = nullptr);

    virtual BoostActionType Type() const = 0;
    FormType Form() const;
    /// Returns true if both objects describe the same job.
    bool IsSame(const BoostState& other) const { return Type() == other.Type() && Id() == other.Id(); }

    /// Subscribes to all events that change the job.
    virtual void Subscribe(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) const = 0;
    virtual bool IsRunning(const UserReadGuard& user) const = 0;
    virtual std::optional<TimeSpan> GetLeftTime(const UserReadGuard& user) const;
    /// Returns the progress from 0 to 1, or null if it is unknown.
    virtual std::optional<double> GetProgress(const UserReadGuard& user) const;
    virtual SceneLayer GetObjectSceneLayer(const UserReadGuard& user) const;
    /// Returns false if the job can't be sped up.
    virtual bool CanBoost(const UserReadGuard&) const { return true; }
    /// Returns true if the player can finish the job for free in its last minutes.
    virtual bool BecomesFree() const { return true; }
    /// Returns the price for finishing the job immediately. Returns null if this isn't possible.
    virtual Ref<Resources> GetPrice(const UserReadGuard& user) const = 0;
    /// Returns the price in screws, or 0 if the player can't pay with screws.
    virtual double GetScrewsPrice(const UserReadGuard&) const { return 0; }
    /// Returns the name of what the job is about, such as a building. Returns "" if the job's screen shows no name.
    virtual String GetName(const UserReadGuard&) const { return ""; }
    virtual String GetCount(const UserReadGuard&) const { return ""; }

    /// Returns true if the item can speed up this job.
    virtual bool Takes(const UserReadGuard& user, const BlackMarketItem& item) const;
    /// Returns true if the player has an item that can speed up this job.
    bool HasItems(const UserReadGuard& user) const;
    /// Returns the category of the black market with the items that can speed up this job.
    virtual Categories Shop(const UserReadGuard& user) const;
    /// If only items can speed up the job and the player has none, returns a text that offers to buy some. Otherwise
    /// returns "".
    virtual String GetOffer(const UserReadGuard&) const { return ""; }

    // The following functions create commands. Execute them with `Do` of a context.

    /// Speeds up the job with an item. Without an item, finishes the job for gold.
    virtual Ref<JobCmd> Boost(std::optional<int32_t> itemId = {}) const = 0;
    /// Returns a question to confirm before an item is used, or "".
    virtual String GetWarning(const UserReadGuard&) const { return ""; }
    /// Returns a command that finishes the job for screws, or null if the player can't pay with screws.
    virtual Ref<JobCmd> BoostWithScrews() const { return nullptr; }
    /// Returns true if the player can ask the alliance for help with this job now.
    virtual bool CanAskForHelp(const UserReadGuard&) const { return false; }
    virtual Ref<JobCmd> AskForHelp() const { return nullptr; }

protected:
    /// An id that is unique among the jobs of the same type.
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
