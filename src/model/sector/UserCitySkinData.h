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

/// Looks of the base that last for a while.
class TemporarySectorSkinData : public Object {
    VANTREL_OBJECT(TemporarySectorSkinData)
    Dictionary<int64_t, Ref<TemporarySkinBox>> SkinBoxes;  // owned, by template
    int32_t PreviousActiveOrdinarySkinId = 0;  // comes back when the active one ends
    DateTime LastActivationTime;
    Ref<const TemporarySkin> CurrentActiveSkin;
};

/// Looks of the base on the world map.
class UserCitySkinData : public Object {
    VANTREL_OBJECT(UserCitySkinData)
    List<int32_t> PurchasedSkinTypeIds;
    int32_t CurrentSkinTypeId = 0;  // `SectorSkinType::DefaultId` also while a temporary one shows
    DateTime LastPurchaseTime;
    Ref<vantrel::TemporarySectorSkinData> TemporarySectorSkinData;

    static Ref<UserCitySkinData> BuildNew();
    void Update(UserEditGuard& user, const Ref<UserCitySkinData>& other);
};

}
