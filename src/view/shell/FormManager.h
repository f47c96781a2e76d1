#pragma once

#include "core/EventSubscriber.h"
#include "view/shell/Form.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

class LayerManager;

/// Opens and closes screens. Keeps their views so that they open faster the next time.
class FormManager : public Implements<Object, IFormManager> {
public:
    /// `popups` manage the popups that close when a screen is opened.
    FormManager(Ref<LayerManager> layers, List<Ref<IPopupManager>> popups);

    /// Sets a function that decides whether a screen can be opened. It must tell the player if the screen can't be
    /// opened. Without a function, all screens can be opened.
    static void SetOpeningValidator(Func<bool(FormType, const Ref<FormNavigationState>&)> validator);

    const ReadProperty<bool>& FormsChainOpened() const override { return _chainOpened; }
    int32_t FormsCount() const override { return _chain.Count(); }
    List<Link<IFormState>> CurrentChain() const override;
    Link<IFormState> CurrentForm() const override { return FormFromTop(1); }
    Link<IFormState> PreviousForm() const override { return FormFromTop(2); }
    const EventNoExcept<Link<IFormState>>& OnFormStateChanged() const override { return _onFormStateChanged; }
    const EventNoExcept<FormType>& OnFormClosed() const override { return _onFormClosed; }

    using IFormManager::Open;
    void Open(const ToOpen<FormType>& screen) override;
    void RemovePrevious() override;
    void OpenPrevious() override;
    void Close() override;
    void Leave() override;
    void CloseForm(FormType type) override;
    void LeavePopups() override;

    void OpenSync(const ToOpen<FormType>& screen) override;
    void RemovePreviousSync() override;
    void OpenPreviousSync() override;
    void CloseSync() override;
    void CloseFormSync(FormType type) override;

private:
    /// A screen in the stack. Only the topmost one is visible. Several screens of the same type can share one view.
    struct OpenForm {
        Link<Form> View;
        Ref<Context> ShownContext;
        int32_t Opening;  // a number that grows with each opened screen
    };

    Link<IFormState> FormFromTop(int32_t place) const;
    Action<> LeavingPopups() const;
    Link<Form> FetchForm(FormType type);
    void OpenLater(FormType type, const Ref<FormNavigationState>& state);
    /// Opens a screen. Returns false if the screen couldn't be opened.
    bool TryOpen(FormType type, const Ref<FormNavigationState>& state);
    void MoveToFront(const Link<Form>& view);
    void ShowTopForm();
    void Hide(const Link<Form>& view);
    void RemoveAt(int32_t index);
    /// Closes the screens whose `Opening` is at least `first` and at most `last`.
    void LeaveSync(int32_t first, int32_t last);
    void UpdateChainOpened() { _chainOpened.Set(_chain.Count() > 0); }
    void ClearChain();
    void ClearViews();
    void WhenSceneUnloads();
    void WhenSceneLoaded();

    const Ref<LayerManager> _layers;
    const List<Ref<IPopupManager>> _popups;
    List<OpenForm> _chain = List<OpenForm>::New();  // the lowest screen comes first
    int32_t _openings = 0;
    List<Link<Form>> _views = List<Link<Form>>::New();
    /// Screens to open when the new scene is loaded; null if no scene is being loaded.
    List<std::pair<FormType, Ref<FormNavigationState>>> _openAfterLoading;
    BoolProperty _chainOpened;
    const EventNoExcept<Link<IFormState>> _onFormStateChanged{"FormManager.OnFormStateChanged"};
    const EventNoExcept<FormType> _onFormClosed{"FormManager.OnFormClosed"};
    EventSubscriber _subscriber;
};

}
