#pragma once

#include <cstdint>

/// The tabs of screens that have no state class with a tab. Open them with `FormNavigation::OpenTab`.
namespace vantrel::FormTabs {

// FormType::BunkerForm
inline constexpr int32_t BunkerInfo = 0, BunkerTroops = 1;
// FormType::CurrentUserInfoForm
inline constexpr int32_t HeroItems = 0, Wisdom = 3;
// FormType::SettingsForm
inline constexpr int32_t Options = 1, Account = 2, News = 3;

}
