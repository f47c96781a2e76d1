#include "view/shell/Form.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"
#include "view/binding/ScrollBindings.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

static constinit Logger Log("Form");

VANTREL_TYPE(Form, BaseView, FIELD(FormType))

Ref<Object> Form::CurrentContextState() const {
    const auto context = Context().As<IContextWithState>();
    return context ? context->RawState() : nullptr;
}

Ref<vantrel::TabNavigation> Form::TabNavigation() const {
    const auto context = Context().As<FormContextBase>();
    return context ? context->TabNavigation : nullptr;
}

/// Moves all lists of the screen back to their beginning. The view is reused, so the lists may still be where the
/// player has scrolled them. A `ScrollMemoryBinding` restores the position of its list, so such lists are skipped.
static void ScrollToStart(const SceneNode& form) {
    for (const auto& list : form.GetAllBelow<ScrollView>(/*alsoInactive=*/true)) {
        if (!list->Content || list->Node()->Get<ScrollMemoryBinding>()) continue;
        list->StopMoving();
        list->Content->SetAnchoredPosition({});
    }
}

void Form::Replace(const Ref<vantrel::Context>& context) {
    ScrollToStart(*Node());
    SetContext(context);
}

/// Shows the screen with a new context and passes the state to the context.
Ref<Context> Form::Open(const FormNavigationState& state) {
    // When the screen opens for the first time, it already has the context that was created with the view.
    if (_wasOpened) Replace(MakeContext());
    _wasOpened = true;
    if (const auto context = Context().As<FormContextBase>()) context->TabNavigation = state.TabNavigation;
    if (const auto context = Context().As<IContextWithState>()) context->SetState(state.RawState);
    Show();
    return Context();
}

void Form::Return(const Ref<vantrel::Context>& context) {
    if (context != Context()) Replace(context);
    Show();
}

/// Makes the screen visible and enables its context.
void Form::Show() {
    _isOpened = true;
    // `WhenEnabled` enables the context, but only if `_isOpened` is true. The engine calls it when a node becomes
    // active. The node of a new view is active from the beginning, so the engine called `WhenEnabled` while `_isOpened`
    // was still false. So call it again.
    if (Node()->IsActiveSelf())
        Guarded(Log, "WhenEnabled", [&] { WhenEnabled(); });
    else
        Node()->SetActive(true);
    OnOpened();
}

void Form::Disable() {
    if (!_isOpened) return;
    _isOpened = false;
    Node()->SetActive(false);
}

void Form::Close() {
    Disable();
    OnClosed();
}

void Form::EnableContext() {
    // Normally, a screen gets its data only after `Open`. Before the login, a screen can be visible without a call of
    // `Open`, so enable its context too.
    if (_isOpened || !AppModel::IsActive()) BaseView::EnableContext();
}

}
