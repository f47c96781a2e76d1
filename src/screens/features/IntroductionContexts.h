#pragma once

#include <span>

#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A piece of an explanation.
class DescriptionItemContext : public SimpleContext {
    VANTREL_OBJECT(DescriptionItemContext)
    StringProperty Text;

    void Set(const String& text) { Text.Set(text); }
};

/// Explains a feature, page by page.
class IntroductionContext : public PopupContext<Object> {
    VANTREL_OBJECT(IntroductionContext)
public:
    struct Page {
        const char* Banner;
        const char* Title;
        const char* Description;  // "[SEP]" stands between its pieces
    };
    IntroductionContext() = default;
    explicit IntroductionContext(std::span<const Page> pages) : _pages(pages) {}

    IntProperty TabIndex;
    StringProperty BannerName, Title;
    /// Which one of how many.
    StringProperty Place;
    BoolProperty IsLast;
    Child<ContextList<DescriptionItemContext>> DescriptionItems;

    // Round and round.
    void NextButtonClicked() { Turn(1); }
    void PreviousButtonClicked() { Turn(-1); }

protected:
    void SetUp() override;
    void Set() override { Show(); }

private:
    void Turn(int32_t by);
    void Show();

    const std::span<const Page> _pages;
};

/// `PopupType::GlobalMapIntroductionPopup`: what there is on the world map.
class GlobalMapIntroductionContext : public IntroductionContext {
    VANTREL_OBJECT(GlobalMapIntroductionContext)
    GlobalMapIntroductionContext();
};

/// `PopupType::IntroductionClanPopup`: what alliances are for.
class IntroductionClanContext : public IntroductionContext {
    VANTREL_OBJECT(IntroductionClanContext)
    IntroductionClanContext();
};

}
