#pragma once

#include "core/AppModel.h"
#include "core/CoreFixture.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/Localizer.h"
#include "support/TestFolder.h"

namespace vantrel {

/// The managers of the model, new for each test, with preferences of their own.
class ServicesFixture : public CoreFixture {
protected:
    ~ServicesFixture() override {
        Localizer::Init(nullptr);
        LanguageHelper::UpdateSupportedLanguages(LanguageHelper::Languages());
        AppModel::Reset();
    }

    const TestFolder folder;
};

}
