#pragma once

#include <cstdint>

/// Tab numbers of screens whose tabs have no enumeration. Pass them to `FormNavigation::OpenTab`.
namespace vantrel::FormTabs {

// FormType::BunkerForm
inline constexpr int32_t BunkerInfo = 0, BunkerTroops = 1;
// FormType::CurrentUserInfoForm
inline constexpr int32_t HeroItems = 0, HeroSkills = 1, HeroProfile = 2, Wisdom = 3;
// FormType::SettingsForm
inline constexpr int32_t Options = 1, Account = 2, News = 3;

}
