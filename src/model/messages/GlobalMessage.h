#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class LocalizedText;

VANTREL_ENUM(GlobalMessageType, int32_t, UrgentMessage = 0, News = 1, UserMessage = 2, ServiceMessage = 3)

/// Decides when a message opens automatically. "First" means the first sign-in of the day.
VANTREL_ENUM(ShowOnLoginMode, int32_t, NotShow = 0, Show = 1, ShowIfNotRead = 2, ShowOnFirst = 3,
             ShowOnFirstIfNotRead = 4)

VANTREL_ENUM(ClientActionType, int32_t, OpenBuilding = 0, OpenQuest = 1, OpenUrl = 2, OpenBank = 3, OpenGift = 4,
             OpenUnitShop = 5, OpenBuildingShop = 6, OpenMap = 7, OpenTechnologyTree = 8, OpenAllianceCity = 9,
             MobileOpenBuilding = 10000, MobileOpenBank = 10001, MobileOpenBlackMarket = 10002, MobileOpenMap = 10003,
             MobileOpenMapTowers = 10004, MobileOpenTournament = 10005, MobileOpenRating = 10006,
             MobileOpenAlliance = 10007, MobileOpenProfile = 10008, MobileOpenQuest = 10009, MobileOpenMyItems = 10010)

// The tabs that a `ClientAction` can open.
VANTREL_ENUM(RatingTabs, int32_t, Personal = 0, Alliances = 1)
VANTREL_ENUM(ProfileTabs, int32_t, User = 0, Hero = 1)

/// A screen or link that a message offers to open. The meaning of the arguments depends on the type.
class ClientAction : public Object {
    VANTREL_OBJECT(ClientAction)
    ClientActionType Type{};
    String ArgStr;
    std::optional<int32_t> ArgInt;
    std::optional<int32_t> ArgInt2;
};

class DiscussionAction : public Object {
    VANTREL_OBJECT(DiscussionAction)
    bool Enabled = false;
    String DiscussionLink;
    int32_t MinUserLevel = 0;
};

/// News or a service message that the server sends to all players.
class GlobalMessage : public Object {
    VANTREL_OBJECT(GlobalMessage)
    int32_t Id = 0;
    GlobalMessageType Type{};
    Ref<LocalizedText> Header;
    Ref<LocalizedText> Text;
    String PathToImage;
    String PathToPreviewImage;
    bool BigImage = false;
    Ref<ClientAction> ActionOnRead;
    Ref<DiscussionAction> Discussion;
    ShowOnLoginMode ShowMode{};
    std::optional<DateTime> ActiveTo;
    String ServiceText;
};

}
