#pragma once

namespace vantrel {

/// Opens web pages of the game's maker in the browser.
class SupportUtility {
public:
    /// Returns false if this build has no support pages.
    static bool IsAvailable();
    static void OpenSupport(bool closeForms);
    static void OpenKnowledgeBase();
    /// Opens a page such as "terms-of-use". If it doesn't exist in the player's language, opens the English one.
    static void OpenLegalPage(const char* page);
};

}
