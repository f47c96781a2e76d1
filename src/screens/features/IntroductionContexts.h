#pragma once

#include <span>

#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A paragraph of an explanation.
class DescriptionItemContext : public Context {
    VANTREL_OBJECT(DescriptionItemContext)
    StringProperty Text;

    void Set(const String& text) { Text.Set(text); }
};

/// A popup that explains a feature on several pages.
class IntroductionContext : public PopupContext<Object> {
    VANTREL_OBJECT(IntroductionContext)
public:
    struct Page {
        const char* Banner;
        const char* Title;
        const char* Description;  // the paragraphs are separated by "[SEP]"
    };
    IntroductionContext() = default;
    explicit IntroductionContext(std::span<const Page> pages) : _pages(pages) {}

    IntProperty TabIndex;
    StringProperty BannerName, Title;
    /// The number of the page and the number of pages.
    StringProperty Place;
    BoolProperty IsLast;
    Child<ContextList<DescriptionItemContext>> DescriptionItems;

    // After the last page comes the first one.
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

/// A popup that explains the map on several pages.
class GlobalMapIntroductionContext : public IntroductionContext {
    VANTREL_OBJECT(GlobalMapIntroductionContext)
    GlobalMapIntroductionContext();
};

/// A popup that explains alliances on several pages.
class IntroductionClanContext : public IntroductionContext {
    VANTREL_OBJECT(IntroductionClanContext)
    IntroductionClanContext();
};

}
