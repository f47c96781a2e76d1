#pragma once

#include "engine/input/PointerEvent.h"
#include "view/binding/common/BaseBinding.h"
#include "view/shell/TooltipPopup.h"

namespace vantrel {

class IPopupManager;

/// A tap on its node opens a tooltip about what it is bound to.
class TooltipBinding : public Implements<BaseBinding, ITakesPointerClick> {
    VANTREL_OBJECT(TooltipBinding)
    /// At what the tooltip points; absent for the node itself.
    Link<RectTransform> Target;
    DescriptionPopupAlignes DescriptionPopupAlign = DescriptionPopupAlignes::Top;
    /// Seconds.
    float PopupLifeTime = 5;

    void OnPointerClick(PointerEvent&) override {
        if (IsEnabled()) OnClick();
    }

protected:
    virtual void OnClick() = 0;
    void Open(PopupType type, const Ref<Object>& content);
    /// What its node is bound to.
    Ref<Context> GetInnerContext();

    BindingPath ContextPath{"#0"};
};

/// What a tooltip tells, and of which context or property.
VANTREL_ENUM(DescriptionPopupType, int32_t,
             TrophyItemDescription = 0,  // a `TrophyItemContext`
             ChestReward = 1,            // what a step of the alliance's mission gives: its place, from 0
             RankPermissionsItem = 2,    // a `RankPermissionsItemContext`
             SimpleTooltip = 3,          // the text `LocalizeKey`
             Bluelight = 4,              // what is in a chest: its item
             UnlockDaily = 5,            // what brings new quests of a `DailyQuestKind`
             GiftToolTip = 6,            // a `GiftItemContext`
             OpenedFeature = 8,  // a `PlayerLevelInfoDetailsItemContext`, its name and description in `LocalizeKey`
             TextFromProperty = 9, LocalizationKeyFromProperty = 10,
             GeneralEventDescription = 11,  // what generals bring in their events
             PromoGiftToolTip = 12,         // a `PromoGiftItemContext`
             TextFromPropertyBottom = 13)   // below its target

/// An article in the help about an item.
class TrophyFAQ : public Object {
    VANTREL_OBJECT(TrophyFAQ)
    int32_t TrophyItemId = 0;
    /// Its number, or the key of a text with it.
    String ArticleId;
};

///     DescriptionPopupBinding: {Popup: TextFromProperty, IndexProperty: Explanation}
///
/// Where there is nothing to tell, nothing opens.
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
