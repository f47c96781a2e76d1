#pragma once

#include "view/shell/BaseView.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// The view of a screen, at the top of its template:
///
///     Form: {FormType: HospitalForm, ContextType: HospitalContext}
///
/// `FormManager` opens and closes it. Each opening has a context of its own, which is enabled while it is on top.
class Form : public Implements<BaseView, IFormState> {
    VANTREL_OBJECT(Form)
    vantrel::FormType FormType = vantrel::FormType::None;

    vantrel::FormType Type() const override { return FormType; }
    bool IsOpened() const override { return _isOpened; }
    Ref<Object> CurrentContextState() const override;
    Ref<vantrel::TabNavigation> TabNavigation() const override;

    /// The context of this opening.
    Ref<vantrel::Context> Open(const FormNavigationState& state);
    /// What covered it has gone: shows that opening as the player left it.
    void Return(const Ref<vantrel::Context>& context);
    /// Another screen covers it.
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
