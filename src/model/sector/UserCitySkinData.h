#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class TemporarySkin;
class UserEditGuard;

class TemporarySkinBox : public Object {
    VANTREL_OBJECT(TemporarySkinBox)
    Ref<const TemporarySkin> Skin;
    int32_t Count = 0;
};

/// The player's temporary skins. Such a skin changes the look of the base for a limited time. Then the previous
/// permanent skin returns.
class TemporarySectorSkinData : public Object {
    VANTREL_OBJECT(TemporarySectorSkinData)
    Dictionary<int64_t, Ref<TemporarySkinBox>> SkinBoxes;  // skins that the player owns, by template id
    int32_t PreviousActiveOrdinarySkinId = 0;  // permanent skin that is restored after the temporary one
    DateTime LastActivationTime;
    Ref<const TemporarySkin> CurrentActiveSkin;
};

/// The player's skins. A skin changes the look of the player's base on the world map.
class UserCitySkinData : public Object {
    VANTREL_OBJECT(UserCitySkinData)
    List<int32_t> PurchasedSkinTypeIds;
    int32_t CurrentSkinTypeId = 0;  // is `SectorSkinType::DefaultId` while a temporary skin is shown
    DateTime LastPurchaseTime;
    Ref<vantrel::TemporarySectorSkinData> TemporarySectorSkinData;

    static Ref<UserCitySkinData> BuildNew();
    void Update(UserEditGuard& user, const Ref<UserCitySkinData>& other);
};

}
