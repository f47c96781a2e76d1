#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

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

    MonsterWrapperReadOnly& Monsters() const { return *_monsters; }

    const UserEvent<> OnChanged{"GeneralsWrapper.OnChanged"};

protected:
    const Ref<MonsterWrapper> _monsters = New<MonsterWrapper>(Owner());
};

class GeneralsWrapper : public GeneralsWrapperReadOnly {
public:
    using GeneralsWrapperReadOnly::GeneralsWrapperReadOnly;

    MonsterWrapper& Monsters() const { return *_monsters; }
};

}
