#include "model/alliance/MembershipWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"

namespace vantrel {

CachedList<AllianceMember, int64_t> MembershipWrapperReadOnly::Members() const {
    const auto data = Alliance() ? Alliance()->GameData->MembershipData : nullptr;
    return data && data->Members ? data->Members : CachedList<AllianceMember, int64_t>::New();
}

bool MembershipWrapperReadOnly::IsActiveMember(int64_t userId) const {
    const auto member = Members().Get(userId);
    return member && member->RankId < AllianceMemberRankId::Invited;
}

}
