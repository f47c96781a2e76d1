#include "screens/generals/GeneralsCenterContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "net/ServerTimeManager.h"
#include "services/settings/SettingsManager.h"
#include "screens/bank/BankFormContext.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SummonGroupContext, Context, FIELD(Title), FIELD(Items))
VANTREL_TYPE(SummonTabContext, RefreshableContext, FIELD(Groups), FIELD(IsHelpShown), METHOD(OnHelpClick))
VANTREL_TYPE(GeneralsCenterContext, FormContextBase,
    FIELD(ShowMonsterTab), FIELD(Tabs), HIDDEN(Collection), HIDDEN(Craft), HIDDEN(Summon), HIDDEN(Dislocations),
    HIDDEN(Monsters))

void SummonTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

void SummonTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    for (int32_t i = 0; i < Groups->Count(); ++i)
        if (MarketOfferContext::ShowTimesLeft(user, *(*Groups)[i]->Items)) return MarkAsDirty();
}

/// Lists the items for generals in groups. For example, one group contains the scrolls, which bring new generals.
/// Leaves out items that the player neither has nor can buy, and groups without items.
void SummonTabContext::Refresh(const UserReadGuard& user) {
    using enum BlackMarketItemTypeId;
    const auto stocks = BlackMarketItemsProvider::GetItems(user, Categories::Generals, MarketView::AllItems);
    auto groups = List<SummonGroupContext::State>::New();
    for (const auto& [type, title] : {std::pair(GeneralScrollItems, "forms-generalsCenter-summon-scrolls"),
                                      std::pair(EffectItems, "forms-generalsCenter-summon-experience"),
                                      std::pair(GeneralsEnergyRefillItems, "forms-generalsCenter-summon-energy"),
                                      std::pair(GeneralSkillImprovementItems, "forms-generalsCenter-summon-skills"),
                                      std::pair(GeneralUnfreezeItems, "forms-generalsCenter-summon-revival")}) {
        auto offers = List<MarketOffer>::New();
        for (const auto& stock : stocks) {
            if (stock.Item->ItemTypeId() != type) continue;
            const auto offer = MarketOffers::GetItem(user, BlackMarketItemId{stock.Item->Id});
            const bool isUseful = offer && (offer->Buy || offer->Use || offer->Amount > 0);
            if (isUseful) offers.Add(*offer);
        }
        if (offers.Count() > 0) groups.Add({title, offers});
    }
    Groups->Set(user, groups);
}

void SummonGroupContext::Set(const UserReadGuard& user, const State& state) {
    Title.SetLocalizedValue(state.Title);
    Items->Set(user, state.Offers);
}

void GeneralsCenterContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-generalsCenter-title");
}

/// The shop only opens if the player has completed the tutorials about generals.
void GeneralsCenterContext::Close() {
    FormContext::Close();
    const auto today = AppModel::ServerTime().UtcNow().Date();
    DateTime lastShown;
    const bool wasEverShown = DateTime::TryParse(AppModel::Settings().LastTopazShownDate().ViewOrEmpty(), lastShown);
    if (wasEverShown && lastShown >= today) return;
    {  // release the player's state before the date is saved
        const auto user = AppModel::ReadUser();
        constexpr int32_t FirstGeneralsTutorial = 86, LastGeneralsTutorial = 90;
        for (int32_t tutorial = FirstGeneralsTutorial; tutorial <= LastGeneralsTutorial; ++tutorial)
            if (!user.Quests().IsWizardCompleted(tutorial)) return;
        if (!BankFormContext::SellsAnything(user, BankTabType::Topazes)) return;
    }
    AppModel::Settings().SetLastTopazShownDate(today.ToString());
    AppViewModel::Forms()->Open(FormType::BankForm, FormNavigation::OpenTab(BankTabType::Topazes));
}

/// When the screen opens, selects the tab that the caller has requested. Later refreshes keep the tab that the player
/// has selected. Generals fight monsters on the map, so the tab with monsters is hidden until the player's base is on
/// the map.
void GeneralsCenterContext::Refresh(const UserReadGuard& user) {
    ShowMonsterTab.Set(user.MapPos() && StaticData::Current()->MonsterData);
    // Each time a caller opens the screen, it passes a new state. If the state hasn't changed, keep the selected tab.
    const bool hasNewRequest = _lastRequest != NotEmptyState() || Tabs->Index() < 0;
    if (!hasNewRequest) return;
    _lastRequest = CurrentState;
    // `Category` is the requested page. The first values of this enum are the pages of the tab `Collection`, in the
    // same order. All other values have their own tabs. For them, the tab `Collection` shows its first page.
    const auto page = static_cast<int32_t>(_lastRequest->Category);
    Collection->Tabs->SetTab(page < Collection->Tabs->Count() ? page : 0);
    Tabs->SetTab(_lastRequest->TabToOpen);
}

}
