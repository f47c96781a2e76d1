#include "model/alliance/MembershipWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"

namespace vantrel {

bool MembershipWrapperReadOnly::IsActiveMember(int64_t userId) const {
    const auto data = Alliance() ? Alliance()->GameData->MembershipData : nullptr;
    const auto member = data ? data->Members.Get(userId) : nullptr;
    return member && member->RankId < AllianceMemberRankId::Invited;
}

}
