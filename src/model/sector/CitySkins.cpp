#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"

namespace vantrel {

const Ref<UserCitySkinData>& SectorWrapper::SkinData() const { return GameData().CitySkinsData; }

bool SectorWrapper::HasSkin(int32_t skinTypeId) const {
    const auto& data = SkinData();
    return data && data->PurchasedSkinTypeIds && data->PurchasedSkinTypeIds.Contains(skinTypeId);
}

int32_t SectorWrapper::GetSkinTypeId() const {
    const int32_t typeId = SkinData() ? SkinData()->CurrentSkinTypeId : SectorSkinType::DefaultId;
    return typeId == SectorSkinType::DefaultId && HasActiveSkin() ? TempSkinData()->CurrentActiveSkin->SkinTypeId
                                                                  : typeId;
}

Ref<TemporarySectorSkinData> SectorWrapper::TempSkinData() const {
    return SkinData() ? SkinData()->TemporarySectorSkinData : nullptr;
}

List<Ref<TemporarySkinBox>> SectorWrapper::GetTemporarySkinBoxes() const {
    const auto data = TempSkinData();
    return data && data->SkinBoxes ? data->SkinBoxes.Values() : nullptr;
}

bool SectorWrapper::HasActiveSkin(std::optional<int32_t> skinTypeId) const {
    const auto data = TempSkinData();
    const auto skin = data ? data->CurrentActiveSkin : nullptr;
    return skin && skin->SkinTypeId == skinTypeId.value_or(skin->SkinTypeId);
}

std::optional<DateTime> SectorWrapper::GetActiveTempSkinExpirationDate() const {
    const auto effect = Owner().Effect().GetActiveEffectForCurrentUser(EffectTypeId::TemporarySectorSkin);
    return effect ? std::optional(effect->ActiveState->Until) : std::nullopt;
}

void SectorWrapper::SetSkinData(const Ref<UserCitySkinData>& data) { GameData().CitySkinsData = data; }

/// Gives the player `count` temporary skins of one kind. A skin changes the look of the player's base on the map. A
/// temporary skin stays in a box until the player activates it. Its time begins only then.
void SectorWrapper::AddTemporarySkin(const Ref<const TemporarySkin>& skin, int32_t count) {
    if (!SkinData()) SetSkinData(UserCitySkinData::BuildNew());
    auto& temporaryData = SkinData()->TemporarySectorSkinData;
    if (!temporaryData) temporaryData = New<TemporarySectorSkinData>();
    if (!temporaryData->SkinBoxes) temporaryData->SkinBoxes = Dictionary<int64_t, Ref<TemporarySkinBox>>::New();
    auto& box = temporaryData->SkinBoxes.GetOrAdd(skin->SkinTemplateId);
    if (!box) {
        box = New<TemporarySkinBox>();
        box->Skin = skin;
    }
    box->Count += count;
}

/// Undoes AddTemporarySkin(). Removes the box if no skins remain in it.
void SectorWrapper::RemoveTemporarySkin(int32_t skinTemplateId, int32_t count) {
    const auto temporary = TempSkinData();
    if (!temporary || !temporary->SkinBoxes) return;
    const auto box = temporary->SkinBoxes.GetValueOrDefault(skinTemplateId);
    if (!box) return;
    box->Count -= count;
    if (box->Count < 1) temporary->SkinBoxes.Remove(skinTemplateId);
}

void SectorWrapper::TryDeactivateTempSkin(DateTime time) {
    const auto temporaryData = TempSkinData();
    const auto skin = temporaryData ? temporaryData->CurrentActiveSkin : nullptr;
    if (!skin || !skin->SkinEffectInfo) return;
    if ((time - temporaryData->LastActivationTime).TotalSeconds() < skin->SkinEffectInfo->TimeSeconds) return;
    temporaryData->CurrentActiveSkin = nullptr;
    // `currentSkinId` is `DefaultId` while a temporary skin is shown. If it has another value, the player has selected
    // a permanent skin in the meantime, so keep that one. Otherwise restore the permanent skin from before.
    auto& currentSkinId = SkinData()->CurrentSkinTypeId;
    if (currentSkinId == SectorSkinType::DefaultId) currentSkinId = temporaryData->PreviousActiveOrdinarySkinId;
}

}
