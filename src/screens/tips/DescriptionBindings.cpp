#include "screens/tips/DescriptionBindings.h"

#include "base/Register.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/nodes/SceneNode.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/config/StaticDailyQuestData.h"
#include "screens/alliance/AllianceRightsContexts.h"
#include "screens/buildings/PlayerLevelsInfoContext.h"
#include "screens/controls/GlobalEventItems.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "screens/tournaments/EventItems.h"
#include "services/text/Localized.h"
#include "view/binding/PropertiesHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TooltipBinding, BaseBinding, FIELD(Target), FIELD(DescriptionPopupAlign), FIELD(PopupLifeTime))
VANTREL_TYPE(TrophyFAQ, Object, FIELD(TrophyItemId), FIELD(ArticleId))
VANTREL_TYPE(DescriptionPopupBinding, TooltipBinding,
    FIELD(Popup), FIELD(IndexProperty), FIELD(LocalizeKey), FIELD(TrophyItemsWithFAQ))

/// Returns true if the centre of the target is visible on the screen.
static bool IsInSight(const RectTransform& target) {
    const auto* canvas = Canvas::Of(target.Node().Get());
    const auto camera = canvas ? canvas->Root().WorldCamera() : nullptr;
    if (!camera) return true;
    const auto at = camera->WorldToViewport(target.ToWorld().Point(target.Rect().Center()));
    return at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1;
}

Ref<Context> TooltipBinding::GetInnerContext() {
    const auto context = GetContext(ContextPath);
    const auto steps = ContextPath.Steps();
    return context && !steps.empty() ? context->FindInnerContext(steps, nullptr) : context;
}

/// Opens the tooltip next to its target. Does nothing if the target isn't visible.
void TooltipBinding::Open(const ToOpen<PopupType>& popup) {
    const auto state = New<TooltipState>();
    state->Target = Target ? Target : Link<RectTransform>(RectTransform::Of(Node().Get()));
    state->Align = DescriptionPopupAlign;
    state->LifeTime = PopupLifeTime;
    state->Content = popup.State;
    if (!state->Target || !IsInSight(*state->Target)) return;
    // Popups can also contain nodes with text tooltips. Such a tooltip must appear above its popup. So it opens in the
    // layer of error messages, which is above all popups.
    const bool isText =
        popup.Type == PopupType::ItemDescriptionPopup || popup.Type == PopupType::ItemDescriptionBottomTooltipPopup;
    (isText ? AppViewModel::ErrorAlerts() : AppViewModel::Popups())->Open(popup.Type, state);
}

void DescriptionPopupBinding::RegisterPaths() {
    RegisterPath(ContextPath);
    RegisterNotEmptyPath(IndexProperty);
}

void DescriptionPopupBinding::OpenText(const String& text, const String& additional, const String& article) {
    if (String::IsNullOrEmpty(text)) return;
    Open({Popup == DescriptionPopupType::TextFromPropertyBottom ? PopupType::ItemDescriptionBottomTooltipPopup
                                                                : PopupType::ItemDescriptionPopup,
          New<ItemDescriptionState>(text, additional, article)});
}

/// Opens a tooltip that describes a reward, which the code calls a trophy. If `TrophyItemsWithFAQ` has a help article
/// about this item, the tooltip has a button that opens the help. For flags from a battle, opens a list of the flags
/// instead.
void DescriptionPopupBinding::OpenTrophy() {
    const auto context = GetInnerContext().As<TrophyItemContext>();
    const auto data = context ? context->Data() : nullptr;
    if (!data || !data->IsInteractive || String::IsNullOrEmpty(data->Description)) return;
    // For skins and troops, `TrophyItemContext::OnClick` opens a screen with the details. They need no tooltip.
    if (data->Skin || data->TrophyType == TrophyTypes::Troops) return;
    if (data->FlagsByCategory) return Open(New<FlagItemsState>(data->FlagsByCategory));
    const auto article = TrophyItemsWithFAQ ? TrophyItemsWithFAQ.FirstOrDefault([&](const auto& each) {
        return each->TrophyItemId == data->TypeId;
    }) : nullptr;
    OpenText(data->Description, data->AdditionalInformation, article ? article->ArticleId : String(""));
}

/// Opens the tooltip of the type `Popup`. Depending on the type, its content comes from the context that the tapped
/// node is bound to, from the property `IndexProperty`, or from the localized text with the key `LocalizeKey`.
void DescriptionPopupBinding::OnClick() {
    using enum DescriptionPopupType;
    const auto property = IndexProperty.Empty() ? FoundProperty() : FindProperty(IndexProperty);
    switch (Popup) {
    case TrophyItemDescription: return OpenTrophy();
    case ChestReward: return Open(New<ChestRewardState>(PropertiesHelper::GetInt(property)));
    case Bluelight:
        return Open({PopupType::BluelightChestRewardPopup, New<BlueLightState>(PropertiesHelper::GetInt(property))});
    case RankPermissionsItem: {
        const auto rank = GetInnerContext().Cast<RankPermissionsItemContext>()->RankId();
        return OpenText(Localized(Format("ranks-{0}", vantrel::ToString(rank).ToLower())));
    }
    case SimpleTooltip: return String::IsNullOrEmpty(LocalizeKey) ? void() : OpenText(Localized(LocalizeKey));
    case UnlockDaily:
        switch (DailyQuestKind{PropertiesHelper::GetInt(property)}) {
        case DailyQuestKind::Daily: return OpenText(Localized("trophyItems-description-resetDailyIndividual"));
        case DailyQuestKind::Alliance: return OpenText(Localized("trophyItems-description-resetDailyAlliance"));
        case DailyQuestKind::Vip: return OpenText(Localized("trophyItems-description-resetDailyVip"));
        }
        return;
    case GiftToolTip:
        return Open({PopupType::GiftRewardToolTipPopup,
                     New<GiftRewardPopupState>(GetInnerContext().Cast<GiftItemContext>()->StateRef())});
    case PromoGiftToolTip:
        return Open({PopupType::PromoGiftRewardToolTipPopup,
                     New<PromoGiftRewardState>(GetInnerContext().Cast<PromoGiftItemContext>()->Offer())});
    case OpenedFeature: {
        const auto feature = GetInnerContext().Cast<PlayerLevelInfoDetailsItemContext>();
        return OpenText(Format(Localized(LocalizeKey), feature->Name.Value(), feature->Description.Value()).Trim());
    }
    case TextFromProperty:
    case TextFromPropertyBottom: return property ? OpenText(PropertiesHelper::GetText(property)) : void();
    case LocalizationKeyFromProperty: {
        const auto key = property ? PropertiesHelper::GetText(property) : String();
        return String::IsNullOrEmpty(key) ? void() : OpenText(Localized(key));
    }
    case GeneralEventDescription: return Open(PopupType::GeneralEventInfoPopup);
    }
}

}
