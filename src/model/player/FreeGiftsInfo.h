#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class Resources;

/// Resources from a friend in the social network.
class FreeGift : public Object {
    VANTREL_OBJECT(FreeGift)
    String FromSocialId;
    Ref<vantrel::Resources> Resources;
    String SocialRequestId;  // of the network's request that carried it
    String DateCreated;      // as the server writes it
    bool Bonus = false;
    DateTime DateCreatedRaw;
};

class FreeGiftsInfo : public Object {
    VANTREL_OBJECT(FreeGiftsInfo)
    List<Ref<FreeGift>> Gifts;  // that wait to be accepted
    List<String> SentToSocialIdsToday;
    int32_t AcceptedToday = 0;
    Ref<Resources> BaseProductionRate;
};

}
