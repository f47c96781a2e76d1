#include "view/shell/Form.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"
#include "view/binding/toolkit/SwipeBindings.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

static constinit Logger Log("Form");

VANTREL_TYPE(Form, BaseView, "Assets.Core.Views.Form", FIELD(FormType))

Ref<Object> Form::CurrentContextState() const {
    const auto context = Context().As<IContextWithState>();
    return context ? context->RawState() : nullptr;
}

Ref<vantrel::TabNavigation> Form::TabNavigation() const {
    const auto context = Context().As<FormContextBase>();
    return context ? context->TabNavigation : nullptr;
}

/// Scrolls all pages to the beginning, because the player may have scrolled them before. Pages with a
/// `ScrollMemoryBinding` remember their positions themselves.
static void ScrollToStart(const SceneNode& form) {
    for (const auto& page : form.GetAllBelow<ScrollView>(true)) {
        if (!page->Content || page->Node()->Get<ScrollMemoryBinding>()) continue;
        page->StopMoving();
        page->Content->SetAnchoredPosition({});
    }
}

void Form::Replace(const Ref<vantrel::Context>& context) {
    ScrollToStart(*Node());
    SetContext(context);
}

/// Shows the screen with a new context and passes the state to the context. Returns the context.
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
    // If the node is already active, `SetActive` wouldn't call `WhenEnabled`. The engine called it when it created the
    // node, but `_isOpened` was false then, so the context wasn't enabled.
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
    // Before the login, some screens are visible without a call of `Open`. Their contexts must be enabled too.
    if (_isOpened || !AppModel::IsActive()) BaseView::EnableContext();
}

}
