#pragma once

#include "view/shell/BaseView.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// The view of a screen. It belongs to the top node of the screen's template:
///
///     Form: {ContextType: HospitalContext}
///
/// `FormManager` opens and closes it. Each time the screen is opened, it gets a new context. The context is enabled
/// while the screen is on top.
class Form : public Implements<BaseView, IFormState> {
    VANTREL_OBJECT(Form)
    vantrel::FormType FormType = vantrel::FormType::None;  // the name of the template

    vantrel::FormType Type() const override { return FormType; }
    bool IsOpened() const override { return _isOpened; }
    Ref<Object> CurrentContextState() const override;
    Ref<vantrel::TabNavigation> TabNavigation() const override;

    /// Returns the new context.
    Ref<vantrel::Context> Open(const FormNavigationState& state);
    /// Shows the screen again after the screen above it was closed. `context` is the context that the screen had
    /// before. The view may have a different one now, because screens of the same type share it.
    void Return(const Ref<vantrel::Context>& context);
    /// Called when another screen covers this one.
    void Disable();
    void Close();

protected:
    void EnableContext() override;
    virtual void OnOpened() {}
    virtual void OnClosed() {}

private:
    void Replace(const Ref<vantrel::Context>& context);
    void Show();

    bool _isOpened = false;
    bool _wasOpened = false;
};

}
