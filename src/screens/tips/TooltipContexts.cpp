/*
 * Fills tooltips from the state object that each popup is opened with. The text and flag tooltips
 * copy what their state contains, while the chest tooltip gets only an id and looks up the rest in
 * the static game data. A click on the help button closes the tooltip before the help opens.
 */
#include "screens/tips/TooltipContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

VANTREL_TYPE(ItemDescriptionContext, PopupContextBase,
    FIELD(Text), FIELD(AdditionalInformation), FIELD(ShowFAQButton), METHOD(OnFaqClick))
VANTREL_TYPE(FlagItemContext, Context, FIELD(Points), FIELD(Value))
VANTREL_TYPE(FlagItemsPopupContext, PopupContextBase, FIELD(Flags))
VANTREL_TYPE(BluelightChestRewardPopupContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(TotalValue), FIELD(Content))

void ItemDescriptionContext::Set() {
    Text.Set(CurrentState()->Text);
    AdditionalInformation.Set(CurrentState()->AdditionalInformation);
    // Needs both conditions. `DescriptionPopupBinding::OpenText` passes "" as the article by
    // default, so plain text tooltips have no button.
    ShowFAQButton.Set(SupportUtility::IsAvailable() && !String::IsNullOrEmpty(CurrentState()->ArticleId));
}

/// Opens the first page of the help, because it can't open an article. The player must search for it.
void ItemDescriptionContext::OnFaqClick() {
    // Read the id before closing the popup, so that the steps below don't depend on its state
    // afterwards.
    const auto article = CurrentState()->ArticleId;
    ClosePopup();
    // `article` is either the number of an article or the key of a localized text with this number. If the text is
    // missing, there is no article in the player's language.
    int64_t unusedNumber;
    const bool isNumber = TryParse(article.View(), unusedNumber);
    // An article such as "12" passes as a number. A key with an empty text stops here: the tooltip
    // is closed, but modal popups stay open.
    if (!isNumber && String::IsNullOrEmpty(Localized(article))) return;
    AppViewModel::ModalPopups()->CloseAllPopups();
    SupportUtility::OpenKnowledgeBase();
}

// The pair is a category id and a count. The two aren't multiplied: 3 flags worth 5 points each
// give `Points` 5 and `Value` 3.
void FlagItemContext::Set(const std::pair<int32_t, int32_t>& countOfCategory) {
    Points.Set(AllianceTacticsWrapper::GetFlagPointsWeightByCategoryId(countOfCategory.first));
    Value.Set(countOfCategory.second);
}

void FlagItemsPopupContext::Set() {
    auto flags = List<std::pair<int32_t, int32_t>>::New();
    if (CurrentState() && CurrentState()->FlagsByCategory)
        for (const auto& [category, count] : CurrentState()->FlagsByCategory) flags.Add({category, count});
    // Rows are sorted by category id, not by points or count. Without a state or flags, this sets
    // an empty list.
    Flags->Set(flags.OrderBy([](const auto& each) { return each.first; }));
}

void BluelightChestRewardPopupContext::Refresh(const UserReadGuard& user) {
    const auto chest = StaticData::Current()->BlackMarketData->GetType(CurrentState->BlackMarketItemId);
    // Leaves before the first property is set, so an unknown id or an item without bonus data
    // changes nothing in the tooltip.
    if (!chest || !chest->BluelightBonusData) return;
    Name.Set(LocalizedText::TextOf(chest->Name));
    TotalValue.Set(chest->BluelightBonusData->PriceCrystals);
    Content->Set(TrophyDataFactory::Get(user, chest->BluelightBonusData->Prize));
}

}
