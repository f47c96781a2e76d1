/*
 * Registers the fields of the skin data under short keys, builds the data of a player without
 * purchased skins, and takes over newer data. An update overwrites the existing object and tells
 * the sector's listeners only if the current skin id differs.
 */
#include "model/sector/UserCitySkinData.h"

#include "base/Register.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"

namespace vantrel {

VANTREL_TYPE(TemporarySkinBox, Object,
    FIELD(Skin, "s"),
    FIELD(Count, "c"))

VANTREL_TYPE(TemporarySectorSkinData, Object,
    FIELD(SkinBoxes, "s"),
    FIELD(PreviousActiveOrdinarySkinId, "o"),
    FIELD(LastActivationTime, "a"),
    FIELD(CurrentActiveSkin, "c"))

VANTREL_TYPE(UserCitySkinData, Object,
    FIELD(PurchasedSkinTypeIds, "p"),
    FIELD(CurrentSkinTypeId, "c"),
    FIELD(LastPurchaseTime, "d"),
    FIELD(TemporarySectorSkinData, "t"))

Ref<UserCitySkinData> UserCitySkinData::BuildNew() {
    auto data = New<UserCitySkinData>();
    data->PurchasedSkinTypeIds = List<int32_t>::New();
    data->CurrentSkinTypeId = SectorSkinType::DefaultId;
    return data;
}

void UserCitySkinData::Update(UserEditGuard& user, const Ref<UserCitySkinData>& other) {
    // Compare before the copy: afterwards both ids are equal, and the event would never be sent.
    const bool changed = CurrentSkinTypeId != other->CurrentSkinTypeId;
    UpdatableUtils::CopyMembers(*this, *other);
    if (changed) user.Sector().OnSkinChanged.Enqueue();
}

}
