#pragma once

#include <atomic>
#include <cstdint>

#include "base/Dictionary.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GeneralsResultDto;
class SceneObjectType;
class Unit;
class UnitRef;
class UserGeneralInfo;
class UserVantrelDataGeneral;
enum class GeneralSkillTypeId : int32_t;

class GeneralsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Null when the player has no such general.
    Ref<UserGeneralInfo> Get(int64_t id) const;
    /// The ids of those that work in the sector. Never absent.
    List<int64_t> ActiveGenerals() const;
    /// 0 when generals of its type don't have the skill. A gap in the configuration throws.
    double GetGeneralPower(const UserVantrelDataGeneral& general, GeneralSkillTypeId skillType) const;

    // In percent, for troops; of the best one that works in the sector. In `TroopsBonuses.cpp`.
    double GetGeneralPower(const SceneObjectType& troopType, const UserVantrelDataGeneral& general) const;
    double GetDefensePower(const SceneObjectType& troopType) const;
    double GetReconPower(const SceneObjectType& troopType) const;
    /// Of a general.
    double GetAllSkillsPower(const UserVantrelDataGeneral& general) const;

    using GeneralList = List<Ref<UserVantrelDataGeneral>>;
    /// Those of the unit's owner; absent when there are none, or the server hasn't told of them yet.
    GeneralList GetUnitGenerals(const Unit& unit) const;
    /// Those of others who ride along, by user; absent likewise.
    Dictionary<int64_t, GeneralList> GetUnitSupportGenerals(const Unit& unit) const;

    MonsterWrapperReadOnly& Monsters() const { return *_monsters; }

    const UserEvent<> OnChanged{"GeneralsWrapper.OnChanged"};

protected:
    const Ref<MonsterWrapper> _monsters = New<MonsterWrapper>(Owner());
    // Of other players' units.
    Dictionary<Ref<const UnitRef>, GeneralList> _generalsByUnit =
        Dictionary<Ref<const UnitRef>, GeneralList>::New();
    Dictionary<Ref<const UnitRef>, Dictionary<int64_t, GeneralList>> _supportGeneralsByUnit =
        Dictionary<Ref<const UnitRef>, Dictionary<int64_t, GeneralList>>::New();

private:
    template <class Test>
    double GetBestActivePower(const SceneObjectType& troopType, Test isUseful) const;
};

class GeneralsWrapper : public GeneralsWrapperReadOnly {
public:
    using GeneralsWrapperReadOnly::GeneralsWrapperReadOnly;

    MonsterWrapper& Monsters() const { return *_monsters; }

    /// After the player's units have changed: asks the server for the generals that aren't known yet.
    void TryUpdateGenerals();
    void UpdateOnFullUserRefresh() override { TryUpdateGenerals(); }
    void UpdateGenerals(const List<Ref<GeneralsResultDto>>& results);

private:
    std::atomic<bool> _isAsking = false;
};

}
