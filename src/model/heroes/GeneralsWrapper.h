#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/INormalizable.h"
#include "net/QuietRequest.h"

namespace vantrel {

class GeneralsResultDto;
class Resources;
class SceneObjectType;
class Unit;
class UnitRef;
class UserGeneralInfo;
class UserGeneralsData;
class UserVantrelDataGeneral;
enum class GeneralSkillTypeId : int32_t;
enum class GeneralTypeId : int32_t;
enum class GeneralUsageType : int32_t;
enum class MapObjectTypeId : int32_t;
enum class TroopsOrderId : int32_t;

class GeneralsWrapper : public Implements<FeatureWrapper, INormalizable> {
public:
    using Implements::Implements;

    bool HasData() const;
    /// Returns the player's generals. Never null.
    List<Ref<UserGeneralInfo>> GeneralsCollection() const;
    /// Returns the player's general with this id, or null if there is none.
    Ref<UserGeneralInfo> Get(int64_t id) const;
    using GeneralList = List<Ref<UserVantrelDataGeneral>>;
    /// Returns the player's generals with these ids and skips unknown ids. `ids` can be null.
    GeneralList Get(const List<int64_t>& ids) const;
    /// Returns the ids of the generals that are active in the base. Never null.
    List<int64_t> ActiveGenerals() const;
    bool IsActive(int64_t id) const { return ActiveGenerals().Contains(id); }
    /// Returns how many generals the player can have.
    int32_t CollectionSize() const;
    /// Returns how many times the player has paid to raise the number of generals that the player can own.
    int32_t CollectionExtendedTimes() const;
    /// The introduction to generals has several parts, and each part starts with a quest. Returns true if the player
    /// has finished the whole part that starts with the quest `prototypeId`.
    bool HasCompletedWizard(int32_t prototypeId) const;
    /// Returns the id of the general that the player last used for this kind of task, for example to attack a tower.
    /// Returns an empty value if there was none.
    std::optional<int64_t> GetLastUsedGeneral(GeneralUsageType usageType) const;
    /// Returns the kind of task of a general who is sent to this target with this order. Throws if generals of this
    /// type can't be sent there.
    static GeneralUsageType GetUsageType(MapObjectTypeId targetType, GeneralTypeId generalType, TroopsOrderId order);

    static int32_t GetMaxLevel(const UserVantrelDataGeneral& general);
    /// Returns how many times the skill was improved.
    int32_t GetSkillLevel(int64_t generalId, GeneralSkillTypeId skillType) const;
    /// Returns the power of one of the general's skills, or 0 if generals of this type don't have the skill. Throws if
    /// the configuration is incomplete.
    double GetGeneralPower(const UserVantrelDataGeneral& general, GeneralSkillTypeId skillType) const;

    // The following functions are in `TroopsBonuses.cpp`.

    /// Returns by how many percent this general strengthens troops of this type.
    double GetGeneralPower(const SceneObjectType& troopType, const UserVantrelDataGeneral& general) const;
    // Return by how many percent a general who is active in the base strengthens troops of this type: GetDefencePower()
    // for defenders, GetReconPower() for spies. The bonuses of several generals aren't added. Only the general with the
    // highest GetAllSkillsPower() counts.
    double GetDefencePower(const SceneObjectType& troopType) const;
    double GetReconPower(const SceneObjectType& troopType) const;
    /// Returns the sum of the powers of all skills of the general.
    double GetAllSkillsPower(const UserVantrelDataGeneral& general) const;

    // Other functions.

    /// Returns the generals of the unit's owner who travel with the unit. Returns null if there are none or the server
    /// hasn't sent them yet.
    GeneralList GetUnitGenerals(const Unit& unit) const;
    /// Returns the generals of other players who travel with the unit, by user id. Returns null if there are none or
    /// the server hasn't sent them yet.
    Dictionary<int64_t, GeneralList> GetUnitSupportGenerals(const Unit& unit) const;

    const MonsterWrapper& Monsters() const { return *_monsters; }

    const UserEvent<> OnChanged{"GeneralsWrapper.OnChanged"};

    // Functions that change the player's state.

    /// Dead generals revive after some time. Returns the event that revives the next one, or null if no general revives
    /// until `time`.
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;

    MonsterWrapper& Monsters() { return *_monsters; }

    void Add(const Ref<UserGeneralInfo>& general);
    void Remove(const Ref<UserGeneralInfo>& general);
    // Activate a general, who then stays in the base and helps it, or deactivate one.
    void Activate(const UserGeneralInfo& general);
    void Deactivate(const UserGeneralInfo& general);
    /// The player can buy room for more generals, and each purchase adds several places. Adds the places of `times`
    /// purchases. A negative number undoes purchases.
    void ExtendCollection(int32_t times);
    /// Adds experience and returns the reward for reaching the last level. Returns null if the general hasn't reached
    /// it.
    Ref<const Resources> AddExperience(UserGeneralInfo& general, double experience);
    /// Remembers this general. Screens then suggest the general first for the next unit with a similar task.
    void SetLastUsedGeneral(const UserGeneralInfo& general, const Unit& unit);

    /// Requests the generals of other players who travel with units, if the client doesn't know them yet. Call this
    /// after the player's units have changed.
    void TryUpdateGenerals();
    void UpdateOnFullUserRefresh() override { TryUpdateGenerals(); }
    void UpdateGenerals(const List<Ref<GeneralsResultDto>>& results);

private:
    template <class Test>
    double GetBestActivePower(const SceneObjectType& troopType, Test isUseful) const;
    /// Returns the player's data about generals, and creates it if it is missing.
    UserGeneralsData& Data();

    const Ref<MonsterWrapper> _monsters = New<MonsterWrapper>(Owner());
    // The generals of other players, as the server has sent them. `_generalsByUnit` contains the generals of a unit's
    // owner. `_supportGeneralsByUnit` contains the generals of players who support the unit, by user id.
    Dictionary<Ref<const UnitRef>, GeneralList> _generalsByUnit = Dictionary<Ref<const UnitRef>, GeneralList>::New();
    Dictionary<Ref<const UnitRef>, Dictionary<int64_t, GeneralList>> _supportGeneralsByUnit =
        Dictionary<Ref<const UnitRef>, Dictionary<int64_t, GeneralList>>::New();

    const Ref<QuietRequest> _request = New<QuietRequest>();
};

}
