/*
 * Loads the error codes and swear word lists from JSON, and builds the swear word filter from
 * these lists when it is first needed. `Load` must therefore finish before the first call of
 * `Profanity`.
 */
#include "services/text/StringResourcesManager.h"

#include "core/ModelManager.h"
#include "core/settings/ProgramData.h"
#include "json/JsonMain.h"
#include "services/text/ProfanityFilter.h"
#include "system/FileAccess.h"

namespace vantrel {

VANTREL_MANAGER(StringResources, StringResourcesManager)

StringResourcesManager::StringResourcesManager() = default;
// Defined here because the header only declares `ProfanityFilter`, and releasing `_filter` needs
// the complete type.
StringResourcesManager::~StringResourcesManager() = default;

const ProfanityFilter& StringResourcesManager::Profanity() const {
    // If several threads ask at once, one builds the filter and the others wait for it. Lists that
    // are set later don't change the filter.
    std::call_once(_filterIsMade, [this] {
        _filter = New<ProfanityFilter>(ProfanityWords, ProfanityWordStarts, ProfanityWordParts);
    });
    // The reference stays valid as long as this manager exists, because `_filter` is never
    // replaced.
    return *_filter;
}

void StringResourcesManager::SetErrorCodesFromJson(const String& jsonData) {
    ErrorCodes = JsonMain::FromJsonStr<Dictionary<int32_t, String>>(jsonData);
}
void StringResourcesManager::SetProfanityWordStartsFromJson(const String& jsonData) {
    ProfanityWordStarts = JsonMain::FromJsonStr<List<String>>(jsonData);
}
void StringResourcesManager::SetProfanityWordPartsFromJson(const String& jsonData) {
    ProfanityWordParts = JsonMain::FromJsonStr<List<String>>(jsonData);
}
void StringResourcesManager::SetProfanityWordsFromJson(const String& jsonData) {
    ProfanityWords = JsonMain::FromJsonStr<List<String>>(jsonData);
}

void StringResourcesManager::Load() {
    SetErrorCodesFromJson(ReadFile(ProgramDataPath("Texts/ErrorCodes.json")));
    SetProfanityWordStartsFromJson(ReadFile(ProgramDataPath("Texts/ProfanityWordStarts.json")));
    SetProfanityWordPartsFromJson(ReadFile(ProgramDataPath("Texts/ProfanityWordParts.json")));
    SetProfanityWordsFromJson(ReadFile(ProgramDataPath("Texts/ProfanityWords.json")));
}

}
