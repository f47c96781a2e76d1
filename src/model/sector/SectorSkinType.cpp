/*
 * Registers SectorSkinType with its base class Object and pairs each of its fields with a short
 * string key.
 */
#include "model/sector/SectorSkinType.h"

#include "base/Register.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// The keys can't be derived from the names: "m" and "t" belong to the localized texts, "n" and
// "pt" to the plain ones.
VANTREL_TYPE(SectorSkinType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(NameLocalized, "m"),
    FIELD(Order, "o"),
    FIELD(Price, "p"),
    FIELD(DefenceBonusPoints, "d"),
    FIELD(DefenceIntelligencePoints, "di"),
    FIELD(UrlShop, "us"),
    FIELD(UrlMap, "um"),
    FIELD(OffsetX, "ox"),
    FIELD(OffsetY, "oy"),
    FIELD(SizeX, "sx"),
    FIELD(SizeY, "sy"),
    FIELD(RequiredLevel, "rl"),
    FIELD(LimitCount, "lc"),
    FIELD(IsTemporary, "tm"),
    FIELD(DateExpires, "de"),
    FIELD(Status, "s"),
    FIELD(Description, "pt"),
    FIELD(DescriptionLocalized, "t"))

}
