#pragma once

#include "view/shell/BaseView.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

/// The view of a screen, at the top of its template:
///
///     Form: {FormType: HospitalForm, ContextType: HospitalContext}
///
/// `FormManager` opens and closes it. Its context is enabled while it is open.
class Form : public Implements<BaseView, IFormState> {
    VANTREL_OBJECT(Form)
    vantrel::FormType FormType = vantrel::FormType::None;

    vantrel::FormType Type() const override { return FormType; }
    bool IsOpened() const override { return _isOpened; }
    Ref<Object> CurrentContextState() const override;
    Ref<vantrel::TabNavigation> TabNavigation() const override;

    void Open(const FormNavigationState& state);
    /// Another screen covers it; it may be opened again.
    void Disable();
    void Close();

protected:
    void EnableContext() override;
    virtual void OnOpened() {}
    virtual void OnClosed() {}

private:
    bool _isOpened = false;
};

}
