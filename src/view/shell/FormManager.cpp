#include "view/shell/FormManager.h"

#include "core/LogManager.h"
#include "engine/input/TapGuard.h"
#include "engine/nodes/SceneNode.h"
#include "view/fx/Movement.h"
#include "view/shell/LayerManager.h"
#include "view/shell/ScreenTemplates.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

static constinit Logger Log("FormManager");

static Func<bool(FormType, const Ref<FormNavigationState>&)>& Validator() {
    static auto& validator = *new Func<bool(FormType, const Ref<FormNavigationState>&)>();
    return validator;
}

void FormManager::SetOpeningValidator(Func<bool(FormType, const Ref<FormNavigationState>&)> validator) {
    if (Validator() && validator) Log.Warn("OpeningValidator already exists!");
    Validator() = std::move(validator);
}

FormManager::FormManager(Ref<LayerManager> layers, List<Ref<IPopupManager>> popups)
    : _layers(std::move(layers)), _popups(std::move(popups)) {
    _subscriber.Subscribe(AppViewModel::OnSceneUnloading(), {this, &FormManager::WhenSceneUnloads});
    _subscriber.Subscribe(AppViewModel::OnSceneLoaded(), {this, &FormManager::WhenSceneLoaded});
}

List<Link<IFormState>> FormManager::CurrentChain() const {
    return _chain.Select([](const OpenForm& form) { return Link<IFormState>(form.View.Get()); });
}

Link<IFormState> FormManager::FormFromTop(int32_t place) const {
    return place <= _chain.Count() ? Link<IFormState>(_chain[_chain.Count() - place].View.Get()) : nullptr;
}

/// Returns the state of a screen and the tabs to open. Callers that choose no tabs pass only the state.
static Ref<FormNavigationState> NavigationOf(const ToOpen<FormType>& screen) {
    const auto navigation = screen.State.As<FormNavigationState>();
    return navigation ? navigation : FormNavigation::OpenWithState(screen.State);
}

/// Opens a screen in the next frame. If a scene is being loaded, the screen opens after that.
void FormManager::Open(const ToOpen<FormType>& screen) {
    const auto type = screen.Type;
    const auto state = NavigationOf(screen);
    if (_openAfterLoading) return OpenLater(type, state);
    // The new screen replaces the popups that are open now, so `LeavingPopups` remembers them. If the caller also opens
    // a popup before the next frame, that popup stays open over the new screen.
    AppViewModel::CallOnNextFrame(
        [held = Ref(this), type, state, leavePopups = LeavingPopups()] {
            if (held->TryOpen(type, state)) leavePopups();
        },
        "Forms.Open");
}
void FormManager::RemovePrevious() {
    AppViewModel::CallOnNextFrame({this, &FormManager::RemovePreviousSync}, "Forms.RemovePrevious");
}
void FormManager::OpenPrevious() {
    if (_chain.Count() == 0) return;
    // The topmost screen closes in the next frame. If another screen is opened before that, the new one must stay open.
    const int32_t top = _chain.Last().Opening;
    AppViewModel::CallOnNextFrame([held = Ref(this), top] { held->LeaveSync(top, top); }, "Forms.OpenPrevious");
}
void FormManager::Close() { AppViewModel::CallOnNextFrame({this, &FormManager::CloseSync}, "Forms.Close"); }
/// Closes all open screens in the next frame. Screens that are opened in the meantime stay open.
void FormManager::Leave() {
    AppViewModel::CallOnNextFrame(
        [held = Ref(this), last = _openings] {
            const bool closesTopmost = held->_chain.Count() > 0 && held->_chain.Last().Opening <= last;
            held->LeaveSync(0, last);
            // The player may still be tapping on the closed screen. Ignore such taps, so that they don't reach the base
            // or the map below.
            if (closesTopmost) TapGuard::OnScreenChange(TapGuard::Change::Left);
        },
        "Forms.Leave");
}
void FormManager::CloseForm(FormType type) {
    AppViewModel::CallOnNextFrame([held = Ref(this), type] { held->CloseFormSync(type); }, "Forms.CloseForm");
}

/// Returns an action that closes the popups that are open now. Popups that are opened later stay.
Action<> FormManager::LeavingPopups() const {
    return [closings = _popups.Select(&IPopupManager::Leaving)] {
        for (const auto& close : closings) close();
    };
}

void FormManager::LeavePopups() { AppViewModel::CallOnNextFrame(LeavingPopups(), "Forms.LeavePopups"); }

/// Returns a view for a new screen of this type. Creates a view if all views of this type are visible.
Link<Form> FormManager::FetchForm(FormType type) {
    // The view of a covered screen can be reused. When this screen is shown again, it gives the view its old context.
    for (const auto& view : _views)
        if (view && view->Type() == type && !view->IsOpened()) return view;
    const auto node = _layers->AddObject(LayerId::Forms, *ScreenTemplates::Load(type));
    const auto view = node->Get<Form>();
    if (!view) {
        node->Destroy();
        throw InvalidOperationException(Format("Cannot find IForm component for {0}", type));
    }
    _views.Add(view);
    return view;
}

void FormManager::MoveToFront(const Link<Form>& view) {
    _layers->AttachElementToLayer(LayerId::Forms);
    // A screen covers the layers below it, so hide them.
    _layers->HideLower(LayerId::Forms);
    _onFormStateChanged.Dispatch(view.Get());
}

void FormManager::ShowTopForm() {
    const auto form = _chain.Last();
    form.View->Return(form.ShownContext);
    MoveToFront(form.View);
}

void FormManager::Hide(const Link<Form>& view) {
    view->Disable();
    _layers->DetachElementFromLayer(LayerId::Forms);
    _onFormStateChanged.Dispatch(view.Get());
}

void FormManager::RemoveAt(int32_t index) {
    const auto type = _chain[index].View->Type();
    _chain.RemoveAt(index);
    _onFormClosed.Dispatch(type);
}

void FormManager::OpenSync(const ToOpen<FormType>& screen) {
    const auto leavePopups = LeavingPopups();
    if (TryOpen(screen.Type, NavigationOf(screen))) leavePopups();
}

void FormManager::OpenLater(FormType type, const Ref<FormNavigationState>& state) {
    for (auto& [waiting, with] : _openAfterLoading)
        if (waiting == type) return void(with = state);
    _openAfterLoading.Add({type, state});
}

/// Returns false if the screen isn't open yet, because a scene is being loaded. The screen then opens after the
/// loading. Also returns false if `Validator()` forbids the screen.
bool FormManager::TryOpen(FormType type, const Ref<FormNavigationState>& state) {
    if (_openAfterLoading) {
        OpenLater(type, state);
        return false;
    }
    if (const auto validator = Validator(); validator && !validator(type, state)) return false;
    const auto view = FetchForm(type);
    if (_chain.Count() > 0) Hide(_chain.Last().View);
    _chain.Add({view, nullptr, ++_openings});
    try {
        _chain[_chain.Count() - 1].ShownContext = view->Open(*state);
    } catch (...) {
        // Remove the broken screen and show the previous one again.
        _chain.RemoveAt(_chain.Count() - 1);
        view->Disable();
        // `FetchForm` may have returned the view of a covered screen. That screen still needs the view, so destroy the
        // view only if no other screen uses it.
        const bool isViewShared = _chain.Any([&](const OpenForm& form) { return form.View == view; });
        if (!isViewShared) {
            _views.Remove(view);
            view->Node()->Destroy();
        }
        if (_chain.Count() > 0) ShowTopForm();
        throw;
    }
    MoveToFront(view);
    UpdateChainOpened();
    return true;
}

void FormManager::LeaveSync(int32_t first, int32_t last) {
    const auto shouldClose = [=](const OpenForm& form) { return form.Opening >= first && form.Opening <= last; };
    const bool closesAll = _chain.All(shouldClose);
    if (closesAll) return CloseSync();
    // The topmost screen is the newest. If it must close but another one stays, the caller is `OpenPrevious`, which
    // closes only the topmost screen. So show the screen below.
    const bool closesTopmost = shouldClose(_chain.Last());
    if (closesTopmost) return OpenPreviousSync();
    // The topmost screen is newer than `last` and stays open. The screens to close are covered, so only remove them
    // from the stack.
    for (int32_t i = _chain.Count() - 1; i >= 0; --i)
        if (shouldClose(_chain[i])) RemoveAt(i);
}

/// Closes the topmost screen and shows the one below.
void FormManager::OpenPreviousSync() {
    if (_chain.Count() == 0) return;
    if (_chain.Count() < 2) return CloseSync();
    Movement::FadeScreen();
    Hide(_chain.Last().View);
    RemoveAt(_chain.Count() - 1);
    ShowTopForm();
    UpdateChainOpened();
}

/// Removes the screen below the topmost one, so that the back button skips it. If only one screen is open, closes it.
void FormManager::RemovePreviousSync() {
    if (_chain.Count() == 0) return;
    if (_chain.Count() < 2) return CloseSync();
    RemoveAt(_chain.Count() - 2);
    UpdateChainOpened();
}

/// Closes all screens.
void FormManager::CloseSync() {
    if (_chain.Count() > 0) {
        TapGuard::OnScreenChange(TapGuard::Change::Requested);
        Movement::FadeScreen();
    }
    _layers->ShowLower(LayerId::Forms);  // the screens have hidden the layers below them
    for (const auto& form : _chain.ToList()) {
        form.View->Close();
        _onFormStateChanged.Dispatch(form.View.Get());
    }
    ClearChain();
    ClearViews();
    UpdateChainOpened();
}

/// Closes all screens of this type, even if other screens cover them.
void FormManager::CloseFormSync(FormType type) {
    if (_chain.Count() == 0) return;
    if (_chain.All([type](const OpenForm& form) { return form.View->Type() == type; })) return CloseSync();
    const bool wasOnTop = _chain.Last().View->Type() == type;
    for (int32_t i = _chain.Count() - 1; i >= 0; --i) {
        const auto form = _chain[i];
        if (form.View->Type() != type) continue;
        // Covered screens are already hidden.
        if (form.View->IsOpened()) Hide(form.View);
        RemoveAt(i);
    }
    // Normally, the view of a closed screen is kept, so that the screen opens faster the next time. `CloseForm`
    // destroys the views, so the next screen of this type gets a new one.
    for (const auto& view : _views.ToList()) {
        if (view->Type() != type) continue;
        _views.Remove(view);
        view->Close();
        view->Node()->Destroy();
    }
    if (wasOnTop) ShowTopForm();
    UpdateChainOpened();
}

void FormManager::ClearChain() {
    const auto chain = std::exchange(_chain, List<OpenForm>::New());
    for (const auto& form : chain)
        if (form.View) _onFormClosed.Dispatch(form.View->Type());
}

void FormManager::ClearViews() {
    for (const auto& view : std::exchange(_views, List<Link<Form>>::New()))
        if (view) view->Node()->Destroy();
}

void FormManager::WhenSceneUnloads() {
    // While the list `_openAfterLoading` exists, `Open` only adds the screens to it.
    if (!_openAfterLoading) _openAfterLoading = decltype(_openAfterLoading)::New();
    ClearChain();
    UpdateChainOpened();
}

void FormManager::WhenSceneLoaded() {
    ClearViews();
    const auto waiting = std::exchange(_openAfterLoading, nullptr);
    if (!waiting) return;
    // Pass on only `RawState`, without the selected tabs (`TabNavigation`). So the screens open at their default tabs.
    for (const auto& [type, state] : waiting) Open(type, state->RawState);
}

}
