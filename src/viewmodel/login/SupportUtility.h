#pragma once

namespace vantrel {

/// Opens web pages of the game's maker in the browser.
class SupportUtility {
public:
    /// Returns false if this build has no support pages.
    static bool IsAvailable();
    static void OpenSupport(bool closeForms);
    static void OpenKnowledgeBase();
    /// Opens a legal page such as "terms-of-use". If the site doesn't exist in the player's language, opens the English
    /// page.
    static void OpenLegalPage(const char* page);
};

}
