#include "model/alliance/AllianceWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/player/UserGameData.h"

namespace vantrel {

AllianceWrapperReadOnly::~AllianceWrapperReadOnly() = default;

void AllianceWrapperReadOnly::SetUp() {
#define X(Property, Editable, ReadOnly)   \
    _##Property = New<Editable>(Owner()); \
    AddNested(_##Property);
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
}

bool AllianceWrapperReadOnly::HasAlliance() const {
    const auto& data = GameData().AllianceData;
    return data && data->AllianceId && Alliance();
}

bool AllianceWrapperReadOnly::IsActive() const {
    return HasAlliance() &&
           GameData().AllianceData->RankId.value_or(AllianceMemberRankId::Invited) < AllianceMemberRankId::Invited;
}

bool AllianceWrapperReadOnly::UserIsTrial() const {
    const auto& data = GameData().AllianceData;
    return data && data->TrialFinishExpectedDate && GameData().NormalizationTime < *data->TrialFinishExpectedDate;
}

std::optional<int64_t> AllianceWrapperReadOnly::UserAllianceId() const {
    const auto& data = GameData().AllianceData;
    return data ? data->AllianceId : std::nullopt;
}

int64_t AllianceWrapperReadOnly::Revision() const { return Alliance()->GameData->Revision; }
Ref<AllianceMessageData> AllianceWrapperReadOnly::Message() const { return Alliance()->GameData->MessageData; }
int32_t AllianceWrapperReadOnly::RatingPosition() const { return Alliance()->RatingLevelPos; }

void AllianceWrapperReadOnly::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    OnChanged.Enqueue();
}

void AllianceWrapperReadOnly::Clear() {
    BaseAllianceWrapper::Clear();
    OnChanged.Enqueue();
}

#define X(Property, Editable, ReadOnly)                                          \
    ReadOnly& AllianceWrapperReadOnly::Property() const { return *_##Property; } \
    Editable& AllianceWrapper::Property() const { return *_##Property; }
VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

}
