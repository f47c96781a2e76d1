/*
 * Describes one skin of a base as plain data: its texts, price, defence bonuses, image locations,
 * placement and limits. Price and the localized texts are references to const objects, which start
 * as null.
 */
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
class Resources;

VANTREL_ENUM(SectorSkinTypeStatuses, int32_t, Normal = 0, Invisible = 1, ForceDisabled = 2, New = 3)

class SectorSkinType : public Object {
    VANTREL_OBJECT(SectorSkinType)
    static constexpr int32_t DefaultId = -1;
    // Starts at 0 and not at `DefaultId`, so a new object doesn't carry the id that means no skin.
    int32_t Id = 0;
    String Name;
    Ref<const LocalizedText> NameLocalized;
    int32_t Order = 0;
    Ref<const Resources> Price;
    // Empty is a different state from a bonus of 0 points.
    std::optional<int32_t> DefenceBonusPoints;
    std::optional<int32_t> DefenceIntelligencePoints;
    String UrlShop;
    String UrlMap;
    int32_t OffsetX = 0;
    int32_t OffsetY = 0;
    int32_t SizeX = 0;
    int32_t SizeY = 0;
    int32_t RequiredLevel = 0;
    int32_t LimitCount = 0;
    bool IsTemporary = false;
    DateTime DateExpires;
    int32_t Status = 0;  // a `SectorSkinTypeStatuses`
    String Description;
    Ref<const LocalizedText> DescriptionLocalized;
};

}
