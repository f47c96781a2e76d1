#pragma once

#include <cstdint>

/// Tab numbers of screens whose tabs have no enumeration. Pass them to `FormNavigation::OpenTab`.
namespace vantrel::FormTabs {

// Tabs of `FormType::BunkerForm`, the screen of the bunker.
inline constexpr int32_t BunkerInfo = 0, BunkerTroops = 1;
// Tabs of `FormType::CurrentUserInfoForm`, the screen of the player's hero.
inline constexpr int32_t HeroItems = 0, HeroSkills = 1, HeroProfile = 2, Wisdom = 3;
// Tabs of `FormType::SettingsForm`, the screen of the settings.
inline constexpr int32_t Options = 1, Account = 2, News = 3;

}
