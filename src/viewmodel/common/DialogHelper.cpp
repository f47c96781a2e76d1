/*
 * Translates between button flags, their texts in the player's language and back. Two tables pair
 * each flag with a text key, and the templates below search whichever table they are given, so
 * both result types share one logic. The public methods only choose the table. Because texts are
 * looked up anew on each call, a text converts back to its button only while the language stays
 * the same.
 */
#include "viewmodel/common/DialogHelper.h"

#include "services/text/Localizer.h"
#include "viewmodel/login/SupportUtility.h"

namespace vantrel {

namespace {

template <class T>
struct Button {
    T Result;
    const char* Key;
};

// The order of the rows is the order in which `Among` returns the buttons, whatever the order of
// the flags in the call.
constexpr Button<DialogResult> Buttons[] = {
    {DialogResult::None, nullptr},
    {DialogResult::Ok, "global-app_ok"},
    {DialogResult::Cancel, "global-app_cancel"},
    {DialogResult::Yes, "global-app_yes"},
    {DialogResult::No, "global-app_no"},
};

constexpr Button<ErrorDialogResult> ErrorButtons[] = {
    {ErrorDialogResult::None, nullptr},
    {ErrorDialogResult::Yes, "global-app_yes"},
    {ErrorDialogResult::No, "global-app_no"},
    {ErrorDialogResult::Continue, "global-app_continue"},
    {ErrorDialogResult::Retry, "global-app_retry"},
    {ErrorDialogResult::Relogin, "global-app_relogin"},
    {ErrorDialogResult::Abort, "global-app_abort"},
    {ErrorDialogResult::LogOut, "global-app_logoff"},
    {ErrorDialogResult::Support, "forms-login-support"},
    {ErrorDialogResult::Download, "global-app_download"},
    {ErrorDialogResult::Ok, "global-app_ok"},
};

// Falls back to the name of the value if the row has no key or the lookup gives an empty text.
template <class T>
String TextOf(const Button<T>& button) {
    const auto text = button.Key ? Localizer::SafeLocalize(button.Key) : String();
    return String::IsNullOrEmpty(text) ? ToString(button.Result) : text;
}

template <class T, size_t N>
List<T> Among(const Button<T> (&all)[N], T wanted) {
    auto found = List<T>::New();
    for (const auto& button : all)
        if (HasFlag(wanted, button.Result)) found.Add(button.Result);
    return found;
}

// Compares whole values, not flags. A combination such as `Yes | No` therefore matches no row and
// gets its `ToString` text.
template <class T, size_t N>
String TextByResult(const Button<T> (&all)[N], T result) {
    for (const auto& button : all)
        if (button.Result == result) return TextOf(button);
    return ToString(result);
}

// Ignores case. If two rows have the same text, the first one wins.
template <class T, size_t N>
T ResultByText(const Button<T> (&all)[N], const String& text) {
    for (const auto& button : all)
        if (String::EqualsIgnoreCase(TextOf(button), text)) return button.Result;
    return T::None;
}

}

List<DialogResult> DialogHelper::FetchButtons(DialogResult buttons) { return Among(Buttons, buttons); }
List<ErrorDialogResult> DialogHelper::FetchButtons(ErrorDialogResult buttons) {
    // Some builds have no support page.
    if (!SupportUtility::IsAvailable()) buttons = buttons & ~ErrorDialogResult::Support;
    return Among(ErrorButtons, buttons);
}
String DialogHelper::FetchButtonTextByResult(DialogResult result) { return TextByResult(Buttons, result); }
String DialogHelper::FetchButtonTextByResult(ErrorDialogResult result) { return TextByResult(ErrorButtons, result); }
List<String> DialogHelper::FetchButtonsName(DialogResult buttons) {
    return FetchButtons(buttons).Select([](DialogResult button) { return FetchButtonTextByResult(button); });
}
List<String> DialogHelper::FetchButtonsName(ErrorDialogResult buttons) {
    return FetchButtons(buttons).Select([](ErrorDialogResult button) { return FetchButtonTextByResult(button); });
}
DialogResult DialogHelper::FetchDialogResultByButtonText(const String& text) { return ResultByText(Buttons, text); }
ErrorDialogResult DialogHelper::FetchErrorDialogResultByButtonText(const String& text) {
    return ResultByText(ErrorButtons, text);
}

}
