#pragma once

namespace vantrel {

/// The maker's pages for players with a problem, in the device's browser.
class SupportUtility {
public:
    static void OpenSupport(bool closeForms);
    static void OpenKnowledgeBase();
};

}
