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
    String SocialRequestId;  // the request in the social network that contained the gift
    String DateCreated;      // in the format of the server
    bool Bonus = false;
    DateTime DateCreatedRaw;
};

class FreeGiftsInfo : public Object {
    VANTREL_OBJECT(FreeGiftsInfo)
    List<Ref<FreeGift>> Gifts;  // not accepted yet
    List<String> SentToSocialIdsToday;
    int32_t AcceptedToday = 0;
    Ref<Resources> BaseProductionRate;
};

}
