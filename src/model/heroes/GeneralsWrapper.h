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

class GeneralsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasData() const;
    /// Never absent.
    List<Ref<UserGeneralInfo>> GeneralsCollection() const;
    /// Null when the player has no such general.
    Ref<UserGeneralInfo> Get(int64_t id) const;
    using GeneralList = List<Ref<UserVantrelDataGeneral>>;
    /// Without those that he doesn't have. `ids` may be absent.
    GeneralList Get(const List<int64_t>& ids) const;
    /// The ids of those that work in the sector. Never absent.
    List<int64_t> ActiveGenerals() const;
    bool IsActive(int64_t id) const { return ActiveGenerals().Contains(id); }
    /// How many generals there is room for.
    int32_t CollectionSize() const;
    /// How often the player has bought more of it.
    int32_t CollectionExtendedTimes() const;
    /// Of the introduction to generals, by its first quest.
    bool HasCompletedWizard(int32_t prototypeId) const;
    /// Absent when there is none.
    std::optional<int64_t> GetLastUsedGeneral(GeneralUsageType usageType) const;
    /// What a general is used for when it is sent so; throws when it can't be.
    static GeneralUsageType GetUsageType(MapObjectTypeId targetType, GeneralTypeId generalType, TroopsOrderId order);

    static int32_t GetMaxLevel(const UserVantrelDataGeneral& general);
    /// How often the skill was improved.
    int32_t GetSkillLevel(int64_t generalId, GeneralSkillTypeId skillType) const;
    /// 0 when generals of its type don't have the skill. A gap in the configuration throws.
    double GetGeneralPower(const UserVantrelDataGeneral& general, GeneralSkillTypeId skillType) const;

    // In percent, for troops; of the best one that works in the sector. In `TroopsBonuses.cpp`.
    double GetGeneralPower(const SceneObjectType& troopType, const UserVantrelDataGeneral& general) const;
    double GetDefensePower(const SceneObjectType& troopType) const;
    double GetReconPower(const SceneObjectType& troopType) const;
    /// Of a general.
    double GetAllSkillsPower(const UserVantrelDataGeneral& general) const;

    /// Those of the unit's owner; absent when there are none, or the server hasn't told of them yet.
    GeneralList GetUnitGenerals(const Unit& unit) const;
    /// Those of others who ride along, by user; absent likewise.
    Dictionary<int64_t, GeneralList> GetUnitSupportGenerals(const Unit& unit) const;

    MonsterWrapperReadOnly& Monsters() const { return *_monsters; }

    const UserEvent<> OnChanged{"GeneralsWrapper.OnChanged"};

protected:
    const Ref<MonsterWrapper> _monsters = New<MonsterWrapper>(Owner());
    // Of other players' units.
    Dictionary<Ref<const UnitRef>, GeneralList> _generalsByUnit = Dictionary<Ref<const UnitRef>, GeneralList>::New();
    Dictionary<Ref<const UnitRef>, Dictionary<int64_t, GeneralList>> _supportGeneralsByUnit =
        Dictionary<Ref<const UnitRef>, Dictionary<int64_t, GeneralList>>::New();

private:
    template <class Test>
    double GetBestActivePower(const SceneObjectType& troopType, Test isUseful) const;
};

class GeneralsWrapper : public Implements<GeneralsWrapperReadOnly, INormalizable> {
public:
    using Implements::Implements;

    /// The next one who comes back to life.
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;

    MonsterWrapper& Monsters() const { return *_monsters; }

    void Add(const Ref<UserGeneralInfo>& general);
    void Remove(const Ref<UserGeneralInfo>& general);
    // To work in the sector.
    void Activate(const UserGeneralInfo& general);
    void Deactivate(const UserGeneralInfo& general);
    /// Makes room as the player has bought it, or with -1 takes that back.
    void ExtendCollection(int32_t times);
    /// Gives what the player gets when the general reaches its last level; null as long as it doesn't.
    Ref<const Resources> AddExperience(UserGeneralInfo& general, double experience);
    /// It will be offered first for the next unit of the kind.
    void SetLastUsedGeneral(const UserGeneralInfo& general, const Unit& unit);

    /// After the player's units have changed: asks the server for the generals that aren't known yet.
    void TryUpdateGenerals();
    void UpdateOnFullUserRefresh() override { TryUpdateGenerals(); }
    void UpdateGenerals(const List<Ref<GeneralsResultDto>>& results);

private:
    /// Made when there is none; with its lists.
    UserGeneralsData& Data() const;

    const Ref<QuietRequest> _request = New<QuietRequest>();
};

}
