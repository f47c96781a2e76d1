/*
 * Lets the player pick a country flag, one region at a time, or remove it. `Initialize` opens the
 * region of the player's country and remembers its code. Choosing another region marks the popup
 * as dirty, so that `Refresh` lists that region's flags. Clicks and refreshes both go through
 * `Select`, which keeps the choice in `_selected` and updates the marks. `Save` sends that choice
 * and closes the popup through the command's callback.
 */
#include "screens/profile/FlagSelectionContext.h"

#include <bit>

#include "base/Register.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/ProfileCommands.h"
#include "model/sector/SectorWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(FlagSelectionListItemContext, Context, FIELD(CountryCode), FIELD(Selected), FIELD(Empty), METHOD(OnSelect))
VANTREL_TYPE(FlagSelectionPopupContext, PopupContextRefreshableBase,
    FIELD(Regions), FIELD(Countries), METHOD(Save), METHOD(ClosePopup))

using Country = Ref<const CountryInfo>;

// Countries without a code are left out, so an empty or null code can't match a country in this
// list.
static List<Country> GetCountries() {
    const auto& all = StaticData::Current()->CountryInfosData;
    return all ? all.Where([](const Country& country) { return !String::IsNullOrEmpty(country->Code); })
               : List<Country>::New();
}

/// Opens the region to which the player's country belongs. Players without a country see the first region.
void FlagSelectionPopupContext::Initialize(const UserReadGuard& user) {
    const auto ownCountry = GetCountries().FirstOrDefault(
        [&](const Country& country) { return country->Code == user.Sector().CountryCode(); });
    // Each region is one bit of `CountryRegion`. For example, Europe is bit 2, so it has the index 2 in this list.
    constexpr uint32_t FirstRegion = 1;
    const auto regionBit = ownCountry ? static_cast<uint32_t>(ownCountry->Region) : FirstRegion;
    const List<String> regions{"flags-countryRegion-Africa",       "flags-countryRegion-Asia",
                               "flags-countryRegion-Europe",       "flags-countryRegion-NorthAmerica",
                               "flags-countryRegion-AustraliaOceania", "flags-countryRegion-SouthAmerica"};
    // Europe has the value 4, and `countr_zero(4)` is 2. For a region of 0 it would return 32,
    // which is beyond the six names, so 0 falls back to the first region.
    Regions->SetLocalized(regions, regionBit ? std::countr_zero(regionBit) : 0);
    Regions->OnItemSelected.Subscribe([this] { MarkAsDirty(); });
    // Without a country, `_selected` keeps its initial "", which `Save` tells apart from null.
    if (!String::IsNullOrEmpty(user.Sector().CountryCode())) _selected = user.Sector().CountryCode();
}

/// Lists the flags of the selected region. The last entry removes the flag.
void FlagSelectionPopupContext::Refresh(const UserReadGuard&) {
    // The reverse of the calculation in `Initialize`: index 2 gives `1 << 2`, which is 4. The
    // order of the region names must therefore match the order of the bits.
    const CountryRegion region{1 << Regions->Index()};
    auto codes = GetCountries().Where([&](const Country& country) { return HasFlag(country->Region, region); })
                     .Select([](const Country& country) { return country->Code; })
                     .OrderBy([](const String& code) { return code; });
    // Added after sorting, so that it stays at the end.
    codes.Add(nullptr);  // no flag
    Countries->Fill<FlagSelectionListItemContext>(codes,
                                                  [this](FlagSelectionListItemContext& item, const String& code) {
                                                      item.CountryCode.Set(code);
                                                      item.Empty.Set(code.IsNull());
                                                      item.OnSelected = {this, &FlagSelectionPopupContext::Select};
                                                  });
    // Marks the remembered choice in the new rows. If it belongs to another region, no row is
    // marked, but `Save` still sends it.
    Select(_selected);
}

void FlagSelectionPopupContext::Select(const String& code) {
    _selected = code;
    for (int32_t i = 0; i < Countries->Count(); ++i) {
        auto& item = *(*Countries)[i];
        // An initial "" marks no row: it isn't null, and no listed country has an empty code.
        item.Selected.Set(item.Empty ? code.IsNull() : !code.IsNull() && item.CountryCode.Value() == code);
    }
}

void FlagSelectionPopupContext::Save() {
    // Null passes this check, because it is the choice to have no flag. Only "" means that nothing
    // was selected.
    if (!_selected.IsNull() && String::IsNullOrEmpty(_selected))
        return ShowMessage("popup-VantrelFlagSelectionPopup-emptyCountryCodeAlert");
    Do(New<SetCountryCodeCmd>(_selected)->BlockUi(), {this, &FlagSelectionPopupContext::ClosePopup});
}

}
