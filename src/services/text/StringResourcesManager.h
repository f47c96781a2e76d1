#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "base/String.h"

namespace vantrel {

class ProfanityFilter;

/// Word lists and tables that come with the client. Set at the start, then read on any thread.
class StringResourcesManager : public Object {
public:
    StringResourcesManager();
    ~StringResourcesManager() override;

    /// The key of the text that tells the player of an error; null when the error has none.
    const String* FindErrorKey(int32_t code) const { return ErrorCodes ? ErrorCodes.Find(code) : nullptr; }
    /// Made on first use, out of the lists that are there by then.
    const ProfanityFilter& Profanity() const;

    // From JSON.
    void SetErrorCodesFromJson(const String& jsonData);
    void SetProfanityWordStartsFromJson(const String& jsonData);
    void SetProfanityWordPartsFromJson(const String& jsonData);
    void SetProfanityWordsFromJson(const String& jsonData);
    /// All four, from "Texts/" of the program's data.
    void Load();

    // Absent until they are set.
    Dictionary<int32_t, String> ErrorCodes;
    List<String> ProfanityWordStarts;
    List<String> ProfanityWordParts;
    List<String> ProfanityWords;

private:
    mutable std::once_flag _filterIsMade;
    mutable Ref<const ProfanityFilter> _filter;
};

}
