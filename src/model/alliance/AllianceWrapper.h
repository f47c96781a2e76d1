#pragma once

#include <cstdint>
#include <optional>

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

class AllianceMessageData;
class AllianceResponseDto;
class KnownAllianceData;
class UserEditGuard;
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

    std::optional<int64_t> UserAllianceId() const;
    /// The player is in one, and it is loaded.
    bool HasAlliance() const;
    /// And isn't just invited.
    bool IsActive() const;
    bool UserIsTrial() const;
    /// From 0; -2 when it is in no rating.
    int32_t RatingPosition() const;
    /// Of the state that is loaded.
    int64_t Revision() const;
    /// How many messages were sent to all members; absent before the first one.
    Ref<AllianceMessageData> Message() const;

    // All that the alliance's state refers to, and of whom there should be notes. Empty when it isn't loaded.
    List<int64_t> GetKnownUserIds() const;
    List<int64_t> GetKnownAllianceIds() const;
    List<int64_t> GetKnownLocationIds() const;

protected:
    void SetUp() override;

#define X(Property, Editable, ReadOnly) Ref<Editable> _##Property;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
};

class AllianceWrapper : public AllianceWrapperReadOnly {
public:
    using AllianceWrapperReadOnly::AllianceWrapperReadOnly;

    void SetName(const String& name) const;
    void SetMessage(const Ref<AllianceMessageData>& message) const;
    /// Merges the state as the server sent it into the one that is loaded.
    void Update(UserEditGuard& user, const AllianceResponseDto& received) const;
    /// Members who don't decide on relations see only those in force.
    void UpdateKnownAllianceData(const Ref<KnownAllianceData>& received) const;
    /// Fetches the notes that the alliance's screens need and the caches lack.
    void LoadNotes() const;

#define X(Property, Editable, ReadOnly) Editable& Property() const;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
};

}
