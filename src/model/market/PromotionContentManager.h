#pragma once

#include <cstdint>
#include <mutex>

#include "base/Dictionary.h"
#include "services/side/PromoCmd.h"

namespace vantrel {

class PromotionText : public Object {
    VANTREL_OBJECT(PromotionText)
    int32_t Id = 0;
    String Text;
};

class PromotionImage : public Object {
    VANTREL_OBJECT(PromotionImage)
    int32_t Id = 0;
    String Name;  // name of the bundle that contains the image
};

class PromotionContent : public Object {
    VANTREL_OBJECT(PromotionContent)
    List<Ref<PromotionText>> Localizations;
    List<Ref<PromotionImage>> Images;
};

/// Stores the texts and images of offers. They come from a separate server. Thread-safe.
class PromotionContentManager : public Object {
public:
    // Return a text of an offer, or the name of the asset bundle that contains an image of the offer. Return null if
    // the content isn't loaded yet.
    String GetLocalization(int32_t localizationId) const;
    String GetBundleName(int32_t imageId) const;
    void Update(const PromotionContent& content);
    void Clear();

private:
    mutable std::mutex _lock;
    Dictionary<int32_t, String> _localizationById = Dictionary<int32_t, String>::New();
    Dictionary<int32_t, String> _imageBundleNameToId = Dictionary<int32_t, String>::New();
};

/// Loads missing texts and images of offers in the player's language.
class GetPromoContentCmd : public PromoCmd<GetPromoContentCmd, PromotionContent> {
public:
    GetPromoContentCmd(const String& locale, const List<int32_t>& localizationIds, const List<int32_t>& imageIds);

protected:
    void OnOk(const Ref<PromotionContent>& content) override;
};

}
