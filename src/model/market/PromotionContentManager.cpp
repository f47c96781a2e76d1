/*
 * Keeps the texts and the image bundle names of offers in two dictionaries, and fills them from
 * the content server. GetPromoContentCmd sends the wanted IDs, and its answer reaches the shared
 * manager through Update(). One lock guards both dictionaries, so that no thread reads them during
 * a change.
 */
#include "model/market/PromotionContentManager.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(PromotionText, Object,
    FIELD(Id, "i"),
    FIELD(Text, "t"))

VANTREL_TYPE(PromotionImage, Object,
    FIELD(Id, "i"),
    FIELD(Name, "u"))

VANTREL_TYPE(PromotionContent, Object,
    FIELD(Localizations, "l"),
    FIELD(Images, "i"))

String PromotionContentManager::GetLocalization(int32_t localizationId) const {
    const std::lock_guard lock(_lock);
    return _localizationById.GetValueOrDefault(localizationId);
}

String PromotionContentManager::GetBundleName(int32_t imageId) const {
    const std::lock_guard lock(_lock);
    // The key is the image ID and the value is the bundle name, although the dictionary's name
    // suggests the reverse.
    return _imageBundleNameToId.GetValueOrDefault(imageId);
}

// Merges the content into what is already stored: a known ID gets the new value, and IDs that
// aren't in `content` stay. Either list can be null.
void PromotionContentManager::Update(const PromotionContent& content) {
    const std::lock_guard lock(_lock);
    if (content.Localizations)
        for (const auto& text : content.Localizations) _localizationById.Set(text->Id, text->Text);
    if (content.Images)
        for (const auto& image : content.Images) _imageBundleNameToId.Set(image->Id, image->Name);
}

void PromotionContentManager::Clear() {
    const std::lock_guard lock(_lock);
    _localizationById.Clear();
    _imageBundleNameToId.Clear();
}

// The parameters are positional: app ID, locale, text IDs, image IDs. Each ID list becomes one
// JSON string, so the IDs 4 and 7 are sent as [4,7].
GetPromoContentCmd::GetPromoContentCmd(const String& locale, const List<int32_t>& localizationIds,
                                       const List<int32_t>& imageIds)
    : PromoCmd(Features()->PromotionOffers->ContentUrl,
               List<String>{Format("{0}", AppModel::Settings().GameServer()->Info()->AppId), locale,
                            JsonMain::ToJsonStr(localizationIds), JsonMain::ToJsonStr(imageIds)}) {}

void GetPromoContentCmd::OnOk(const Ref<PromotionContent>& content) {
    if (content) AppModel::Promotions().Content->Update(*content);
}

}
