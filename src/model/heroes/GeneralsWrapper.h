#pragma once

#include "core/UserEvent.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GeneralsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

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
