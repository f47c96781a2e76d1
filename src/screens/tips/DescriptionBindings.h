#pragma once

#include "engine/input/PointerEvent.h"
#include "view/binding/BaseBinding.h"
#include "view/shell/TooltipPopup.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class IPopupManager;

/// Base class of bindings that open a tooltip when the player taps the node.
class TooltipBinding : public Implements<BaseBinding, IHandlesPointerClick> {
    VANTREL_OBJECT(TooltipBinding)
    /// The tooltip points at this node. If null, it points at the binding's own node.
    Link<RectTransform> Target;
    DescriptionPopupAlignment DescriptionPopupAlign = DescriptionPopupAlignment::Top;
    /// The number of seconds after which the tooltip closes.
    float PopupLifeTime = 5;

    void OnPointerClick(PointerEvent& event) override {
        if (IsEnabled() && !event.dragging) OnClick();  // a player who scrolls a list doesn't want to tap an icon
    }

protected:
    virtual void OnClick() = 0;
    void Open(const ToOpen<PopupType>& popup);
    /// Returns the context whose data the node shows.
    Ref<Context> GetInnerContext();

    BindingPath ContextPath{"#0"};
};

/// The content of a tooltip. The comments name the context or the property that provides it.
VANTREL_ENUM(DescriptionPopupType, int32_t,
             TrophyItemDescription = 0,  // a `TrophyItemContext`
             ChestReward = 1,            // reward for a step of the alliance's mission: index of the step
             RankPermissionsItem = 2,    // a `RankPermissionsItemContext`
             SimpleTooltip = 3,          // the text with the key `LocalizeKey`
             Bluelight = 4,              // content of a chest: id of the item
             UnlockDaily = 5,            // how to get more quests of a `DailyQuestKind`
             GiftToolTip = 6,            // a `GiftItemContext`
             // Name and description of a feature of the game, from a `PlayerLevelInfoDetailsItemContext`. `LocalizeKey`
             // is the key of a format for both, such as "{0}: {1}".
             OpenedFeature = 8,
             TextFromProperty = 9, LocalizationKeyFromProperty = 10,
             GeneralEventDescription = 11,  // rewards in events for generals
             PromoGiftToolTip = 12,         // a `PromoGiftItemContext`
             TextFromPropertyBottom = 13)   // like `TextFromProperty`, but below the target

/// Says which article of the help explains an item.
class TrophyFAQ : public Object {
    VANTREL_OBJECT(TrophyFAQ)
    int32_t TrophyItemId = 0;
    /// The number of the article. If the article has another number in each language, this is the key of a localized
    /// text with the number.
    String ArticleId;
};

/// Opens a tooltip when the player taps the node:
///
///     DescriptionPopupBinding: {Popup: TextFromProperty, IndexProperty: Explanation}
///
/// This example shows the text of the context's property `Explanation`. Nothing opens if the text is empty.
class DescriptionPopupBinding : public TooltipBinding {
    VANTREL_OBJECT(DescriptionPopupBinding)
    DescriptionPopupType Popup = DescriptionPopupType::TrophyItemDescription;
    BindingPath IndexProperty;
    String LocalizeKey;
    List<Ref<TrophyFAQ>> TrophyItemsWithFAQ;

protected:
    void RegisterPaths() override;
    void OnClick() override;

private:
    void OpenText(const String& text, const String& additional = "", const String& article = "");
    void OpenTrophy();
};

}
