#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "base/String.h"

namespace vantrel {

class ProfanityFilter;

/// The lists of swear words and the texts for error codes. They are loaded when the program starts. After that, they
/// can be read on any thread.
class StringResourcesManager : public Object {
public:
    StringResourcesManager();
    ~StringResourcesManager() override;

    /// Returns the key of the text for an error code, or null if there is no text.
    const String* FindErrorKey(int32_t code) const { return ErrorCodes ? ErrorCodes.Find(code) : nullptr; }
    /// Returns the filter for swear words. The first call creates it, so set the word lists before.
    const ProfanityFilter& Profanity() const;

    // Each of the following functions replaces one of the fields below by the content of a JSON text.
    void SetErrorCodesFromJson(const String& jsonData);
    void SetProfanityWordStartsFromJson(const String& jsonData);
    void SetProfanityWordPartsFromJson(const String& jsonData);
    void SetProfanityWordsFromJson(const String& jsonData);
    /// Loads the error codes and the three lists of swear words from the folder "Texts/" of the program's data.
    void Load();

    // The error codes and the lists of swear words are null until they are set.
    Dictionary<int32_t, String> ErrorCodes;
    List<String> ProfanityWordStarts;
    List<String> ProfanityWordParts;
    List<String> ProfanityWords;

private:
    mutable std::once_flag _filterIsMade;
    mutable Ref<const ProfanityFilter> _filter;
};

}
