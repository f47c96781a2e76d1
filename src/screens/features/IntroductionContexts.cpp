/*
 * Drives a paged introduction popup from fixed tables, one for the global map and one for clans.
 * The two derived classes only hand their table to the shared base, which does the rest. Turning a
 * page changes nothing but `TabIndex`; the subscription made in `SetUp` then runs `Show`, which
 * fills the other fields from the matching row.
 */
#include "screens/features/IntroductionContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(DescriptionItemContext, Context, FIELD(Text))
VANTREL_TYPE(IntroductionContext, PopupContextBase,
    FIELD(TabIndex), FIELD(BannerName), FIELD(Title), FIELD(Place), FIELD(IsLast), FIELD(DescriptionItems),
    METHOD(NextButtonClicked), METHOD(PreviousButtonClicked), METHOD(ClosePopup))
VANTREL_TYPE(GlobalMapIntroductionContext, IntroductionContext)
VANTREL_TYPE(IntroductionClanContext, IntroductionContext)

static constexpr IntroductionContext::Page MapPages[] = {
    {"Overview", "globalMapIntroductionPopup-overviewTab-title", "globalMapIntroductionPopup-overviewTab-description"},
    {"Bases", "globalMapIntroductionPopup-basesTab-title", "globalMapIntroductionPopup-basesTab-description"},
    {"RelocationAndTerrain", "globalMapIntroductionPopup-relocationAndTerrainTab-title",
     "globalMapIntroductionPopup-relocationAndTerrainTab-description"},
    {"ClanStructures", "globalMapIntroductionPopup-clanStructuresTab-title",
     "globalMapIntroductionPopup-clanStructuresTab-description"},
    {"Repositories", "globalMapIntroductionPopup-repositoriesTab-title",
     "globalMapIntroductionPopup-repositoriesTab-description"},
    {"Annexes", "globalMapIntroductionPopup-annexesTab-title", "globalMapIntroductionPopup-annexesTab-description"}};
// The order of the rows is the order of the pages. `Show` passes the first string on unchanged as
// the banner name, while the other two are localization keys.
static constexpr IntroductionContext::Page ClanPages[] = {
    {"community", "introductionClanPopup-community-title", "introductionClanPopup-community-description"},
    {"clanwarfare", "introductionClanPopup-clanwarfare-title", "introductionClanPopup-clanwarfare-description"},
    {"clanachievements", "introductionClanPopup-clanachievements-title",
     "introductionClanPopup-clanachievements-description"},
    {"blacksites", "introductionClanPopup-blacksites-title", "introductionClanPopup-blacksites-description"},
    {"alliancehq", "introductionClanPopup-alliancehq-title", "introductionClanPopup-alliancehq-description"},
    {"clanhelp", "introductionClanPopup-clanhelp-title", "introductionClanPopup-clanhelp-description"}};

GlobalMapIntroductionContext::GlobalMapIntroductionContext() : IntroductionContext(MapPages) {}
IntroductionClanContext::IntroductionClanContext() : IntroductionContext(ClanPages) {}

void IntroductionContext::SetUp() {
    TabIndex.OnChange.Subscribe([this] { Show(); });
}

void IntroductionContext::Turn(int32_t pages) {
    // Wraps in both directions. With six pages, a step of 1 from index 5 gives 0, and a step of -1
    // from index 0 gives 5, where a plain `%` would give -1.
    TabIndex.Set(FloorModulo(TabIndex + pages, static_cast<int32_t>(_pages.size())));
}

/// Shows the current page of the introduction. After the last page follows the first one.
void IntroductionContext::Show() {
    const auto count = static_cast<int32_t>(_pages.size());
    // `Turn` stores an index that is already in range. Wrapping again keeps the array access below
    // valid for any other value of `TabIndex`.
    const int32_t index = FloorModulo(TabIndex.Value(), count);
    const auto& page = _pages[static_cast<size_t>(index)];
    BannerName.Set(page.Banner);
    Title.SetLocalizedValue(page.Title);
    // The index starts at 0 but the player counts from 1, so index 5 of six pages shows "6 / 6".
    Place.Set(Format("{0} / {1}", index + 1, count));
    IsLast.Set(index + 1 == count);
    // The split comes after the translation, so the number of paragraphs can differ between
    // languages.
    DescriptionItems->Set(Localized(page.Description).Split(std::string_view("[SEP]")));  // separates paragraphs
}

}
