#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

/// The sides of the alliance, in the order in which they learn of it. X(property, editable type, read-only type)
#define VANTREL_ALLIANCE_WRAPPERS(X) \
    X(Membership, MembershipWrapper, MembershipWrapperReadOnly) \
    X(Permissions, AlliancePermissionWrapper, AlliancePermissionWrapperReadOnly) \
    X(Towers, AllianceTowerWrapper, AllianceTowerWrapperReadOnly) \
    X(Missions, AllianceMissionWrapper, AllianceMissionWrapperReadOnly) \
    X(Chat, AllianceChatWrapper, AllianceChatWrapperReadOnly) \
    X(City, AllianceCityWrapper, AllianceCityWrapperReadonly) \
    X(Tactics, AllianceTacticsWrapper, AllianceTacticsWrapperReadOnly) \
    X(Help, AllianceHelpWrapper, AllianceHelpWrapperReadOnly) \
    X(CooperativeAttack, CooperativeAttackWrapper, CooperativeAttackWrapperReadOnly) \
    X(Activity, AllianceActivityWrapper, AllianceActivityWrapperReadOnly)

#define X(Property, Editable, ReadOnly) \
    class Editable;                     \
    class ReadOnly;
VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

class AllianceWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    ~AllianceWrapperReadOnly() override;

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;
    void Clear() override;

#define X(Property, Editable, ReadOnly) ReadOnly& Property() const;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

    const UserEvent<> OnChanged{"Alliance.OnChanged"};

    /// The player is in one, and it is loaded.
    bool HasAlliance() const;
    /// And isn't just invited.
    bool IsActive() const;
    bool UserIsTrial() const;
    /// From 0; -2 when it is in no rating.
    int32_t RatingPosition() const;

protected:
    void SetUp() override;

#define X(Property, Editable, ReadOnly) Ref<Editable> _##Property;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
};

class AllianceWrapper : public AllianceWrapperReadOnly {
public:
    using AllianceWrapperReadOnly::AllianceWrapperReadOnly;

#define X(Property, Editable, ReadOnly) Editable& Property() const;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
};

}
