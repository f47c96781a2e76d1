#pragma once

namespace vantrel {

/// The maker's pages, in the device's browser.
class SupportUtility {
public:
    /// Otherwise there are no questions and answers.
    static bool IsAvailable();
    static void OpenSupport(bool closeForms);
    static void OpenKnowledgeBase();
    /// In the player's language, if there is one: "terms-of-use".
    static void OpenLegalPage(const char* page);
};

}
