/*
 * Gives each service test its own folder and resets the global services afterwards.
 */
#pragma once

#include "core/AppModel.h"
#include "core/CoreFixture.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/Localizer.h"
#include "support/TestFolder.h"

namespace vantrel {

/// A test with new services and empty preferences.
class ServicesFixture : public CoreFixture {
protected:
    ~ServicesFixture() override {
        Localizer::Init(nullptr);
        LanguageHelper::UpdateSupportedLanguages(LanguageHelper::Languages());
        AppModel::Reset();
    }

    // Members are destroyed after the destructor body, so it outlives the reset.
    const TestFolder folder;
};

}
