/*
 * Checks how screens and popups are opened, covered, found again and closed, and which layers are
 * switched for them. Calls without Sync take effect in NextFrame, while the Sync methods act
 * before they return. A Note travels as the record of an opening, so its text tells which opening
 * is on top. The form manager knows the popup manager, because a new screen closes the popups
 * beneath it, and both managers hold requests back between the unloading of a scene and the
 * loading of the next.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/cameras/Camera.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"
#include "view/shell/FormManager.h"
#include "view/shell/LayerManager.h"
#include "view/shell/PopupManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

struct Note : Object {
    explicit Note(const char* note = "") : text(note) {}
    std::string text;
};

// The contexts here expect a Note, so opening anything with this record fails.
struct OtherRecord : Object {};

// Tab stands for what a user changes on a screen, to see whether it survives.
class NoteContext : public FormContext<Note> {
    VANTREL_OBJECT(NoteContext)
    IntProperty Tab;
};
VANTREL_TYPE(NoteContext, FormContextBase, FIELD(Tab))

class NotePopupContext : public PopupContext<Note> {
    VANTREL_OBJECT(NotePopupContext)
    bool isClosed = false;
    // The flag is set before the exception, so a test can see that closing got this far. Popups
    // opened with nullptr have no state, hence the first check.
    void OnClosed() override {
        isClosed = true;
        if (CurrentState() && CurrentState()->text == "fails") throw InvalidOperationException("from OnClosed");
    }

protected:
    void Set() override {}
};
VANTREL_TYPE(NotePopupContext, PopupContextBase)

struct FormsTest : EngineFixture {
    FormsTest() {
        // ChatForm gets no template here. One test relies on that, and another adds its own.
        for (const char* form : {"NewsForm", "MailForm", "BankForm"})
            folder->files[Format("Templates/Forms/{0}.yaml", form)] = "Form: {ContextType: NoteContext}";
        // Of the three names just AlertPopup begins with an A, so it alone is modal.
        for (const char* popup : {"AlertPopup", "TriggerPopup", "TimerPopup"})
            folder->files[Format("Templates/Popups/{0}.yaml", popup)] =
                std::string("Popup: {ContextType: NotePopupContext, Modal: ") + (popup[0] == 'A' ? "true}" : "false}");
        BuiltIn::SetFolder(folder);
        SceneNode::Create("UI")->Add<LayerManagerRoot>();
        layers->LayerEnableChanged.Subscribe(
            [this](LayerId id, bool active) { heard += Format(active ? "+{0} " : "-{0} ", id).View(); });
        forms->OnFormClosed().Subscribe([this](FormType type) { heard += Format("closed {0} ", type).View(); });
    }
    ~FormsTest() override {
        // The folder and the view model are shared state and would otherwise reach the next test.
        BuiltIn::SetFolder(nullptr);
        AppViewModel::Reset();
    }

    void Open(FormType type, const char* note) {
        forms->Open(type, New<Note>(note));
        NextFrame();
    }
    // Runs the queued work of the main thread and then a frame. Several calls made before it fall
    // into the same frame, which some tests need.
    void NextFrame() {
        MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10));
        Frame();
    }
    /// Returns the screens from the lowest to the top one. Checks that only the top one is open.
    std::string Chain() {
        std::string chain;
        const auto all = forms->CurrentChain();
        for (const auto& form : all) chain += std::string(ToString(form->Type()).View()) + " ";
        // The text of the top record follows the types, as in "NewsForm MailForm c". An empty
        // chain gives "".
        if (const auto top = forms->CurrentForm()) {
            EXPECT_TRUE(top->IsOpened());
            chain += top->CurrentContextState().Cast<Note>()->text;
        }
        return chain;
    }

    const Ref<TextFolder> folder = New<TextFolder>();
    // Each manager is built from those before it, so this order must be kept.
    const Ref<LayerManager> layers = New<LayerManager>();
    const Ref<PopupManager> popups = New<PopupManager>(LayerId::Popups, layers);
    const Ref<FormManager> forms = New<FormManager>(layers, List<Ref<IPopupManager>>{popups});
    std::string heard;
};

TEST_F(FormsTest, ScreensLieOnOneAnother) {
    Open(FormType::NewsForm, "a");
    EXPECT_TRUE(forms->FormsChainOpened());
    // The first screen switches its own layer on and the two layers behind it off. Closing the
    // last one reverses this.
    EXPECT_EQ(std::exchange(heard, {}), "+Forms -Ground -Navigation ");
    Open(FormType::NewsForm, "b");
    Open(FormType::MailForm, "c");
    Open(FormType::NewsForm, "d");
    EXPECT_EQ(Chain(), "NewsForm NewsForm MailForm NewsForm d");
    forms->OpenPreviousSync();
    EXPECT_EQ(Chain(), "NewsForm NewsForm MailForm c");
    // This removes the screen under the top one, here "b". The way back from "c" therefore leads
    // to "a".
    forms->RemovePreviousSync();
    forms->OpenPreviousSync();
    EXPECT_EQ(Chain(), "NewsForm a");
    heard.clear();
    forms->OpenPreviousSync();
    EXPECT_EQ(Chain(), "");
    EXPECT_EQ(heard, "+Ground +Navigation -Forms closed NewsForm ");
    EXPECT_FALSE(layers->GetLayerCamera(LayerId::Forms)->IsEnabled());
}

TEST_F(FormsTest, EachOpeningStartsAnewAndIsFoundAgainAsItWasLeft) {
    // Fetches the context of the current screen anew at each call, because the current screen
    // changes.
    const auto context = [&] { return static_cast<Form*>(forms->CurrentForm().Get())->Context().Cast<NoteContext>(); };
    Open(FormType::NewsForm, "a");
    const auto first = context();
    first->Tab.Set(3);
    Open(FormType::MailForm, "b");
    EXPECT_FALSE(first->Enabled());
    Open(FormType::NewsForm, "c");
    // The screen has the same type as "a", but must not show the tab that was left there.
    EXPECT_EQ(context()->Tab, 0);
    forms->OpenPreviousSync();
    forms->OpenPreviousSync();
    // After two steps back it is the very same context, enabled again, and not a copy with the
    // same values.
    EXPECT_EQ(context(), first);
    EXPECT_TRUE(first->Enabled());
    EXPECT_EQ(Chain(), "NewsForm a");
}

TEST_F(FormsTest, PagesAreScrolledForOneOpeningOnly) {
    folder->files["Templates/Forms/ChatForm.yaml"] = R"(
Form: {ContextType: NoteContext}
children: [{name: Page, RectTransform: , ScrollView: {Content: Content}, children: [{name: Content, RectTransform: }]}])";
    // Finds the content of the first scroll view on the current screen. The result must not be
    // kept, since another opening may be current afterwards.
    const auto page = [&] {
        return static_cast<Form*>(forms->CurrentForm().Get())->Node()->GetAllBelow<ScrollView>(true)[0]->Content;
    };
    Open(FormType::ChatForm, "a");
    page()->SetAnchoredPosition({0, 300});
    Open(FormType::MailForm, "b");
    forms->OpenPreviousSync();
    // A covered page keeps its position of 300 for the way back, while a new opening of the same
    // screen starts at 0.
    EXPECT_EQ(page()->AnchoredPosition().y, 300);
    Open(FormType::ChatForm, "c");
    EXPECT_EQ(page()->AnchoredPosition().y, 0);
}

TEST_F(FormsTest, ScreensOfOneKindCloseTogether) {
    Open(FormType::NewsForm, "a");
    Open(FormType::MailForm, "b");
    Open(FormType::MailForm, "c");
    // Both mail screens go at once, although just one of them is on top.
    forms->CloseFormSync(FormType::MailForm);
    EXPECT_EQ(Chain(), "NewsForm a");
    // Closing a kind that isn't open changes nothing.
    forms->CloseFormSync(FormType::BankForm);
    EXPECT_EQ(Chain(), "NewsForm a");
    forms->CloseFormSync(FormType::NewsForm);
    EXPECT_FALSE(forms->FormsChainOpened());
}

TEST_F(FormsTest, WhatClosesItselfLeavesWhatIsOpenedMeanwhile) {
    Open(FormType::NewsForm, "a");
    Open(FormType::MailForm, "b");
    // These three calls fall into one frame. Both steps back are meant for "b", which was on top
    // when they were made, so the second must close neither "a" nor the new "c".
    forms->Open(FormType::BankForm, New<Note>("c"));
    forms->OpenPrevious();  // The screen "b" closes itself.
    forms->OpenPrevious();
    NextFrame();
    EXPECT_EQ(Chain(), "NewsForm BankForm c");
    forms->Open(FormType::MailForm, New<Note>("d"));
    // Leaving closes the screens that were there, but not "d", which was requested just before.
    forms->Leave();
    NextFrame();
    EXPECT_EQ(Chain(), "MailForm d");
    forms->OpenPrevious();
    NextFrame();
    EXPECT_EQ(Chain(), "");

    popups->OpenSync(PopupType::TriggerPopup, nullptr);
    const auto view = layers->GetLayerRoot(LayerId::Popups)->GetBelow<Popup>();
    const auto context = view->Context().Cast<NotePopupContext>();
    // The popup is opened again before the old one closes itself. The old context must be closed,
    // and the new popup must remain.
    popups->Open(PopupType::TriggerPopup, nullptr);
    context->ClosePopup();
    NextFrame();
    EXPECT_TRUE(context->isClosed);
    EXPECT_TRUE(popups->IsOpened(PopupType::TriggerPopup));
}

TEST_F(FormsTest, NoPopupStaysOverTheScreenThatWasOpenedFromIt) {
    popups->OpenSync(PopupType::TimerPopup, nullptr);
    // The validator is static and applies to every form manager, so it is removed right after use.
    // A refused screen must leave the popups alone.
    FormManager::SetOpeningValidator([](FormType type, const auto&) { return type != FormType::MailForm; });
    Open(FormType::MailForm, "a");
    FormManager::SetOpeningValidator(nullptr);
    EXPECT_TRUE(popups->IsOpened(PopupType::TimerPopup));
    // This request and the next screen fall into the same frame, so this popup stays, while the
    // timer popup from before is closed.
    popups->Open(PopupType::TriggerPopup, nullptr);
    Open(FormType::NewsForm, "b");
    EXPECT_FALSE(popups->IsOpened(PopupType::TimerPopup));
    EXPECT_TRUE(popups->IsOpened(PopupType::TriggerPopup));  // This popup was opened together with the screen.
}

TEST_F(FormsTest, ScreensWaitForTheNextScene) {
    Open(FormType::NewsForm, "a");
    // Unloading a scene clears the chain. What is opened until the next scene is loaded is kept
    // and shown afterwards.
    AppViewModel::OnSceneUnloading().Dispatch();
    EXPECT_EQ(Chain(), "");
    Open(FormType::MailForm, "b");
    Open(FormType::BankForm, "c");
    Open(FormType::MailForm, "d");
    EXPECT_EQ(Chain(), "");
    AppViewModel::OnSceneLoaded().Dispatch();
    NextFrame();
    // The mail screen was requested twice, but takes one place in the chain, below the bank
    // screen.
    EXPECT_EQ(Chain(), "MailForm BankForm c");
}

TEST_F(FormsTest, AScreenThatMayNotOpenOrHasNoTemplateChangesNothing) {
    Open(FormType::NewsForm, "a");
    FormManager::SetOpeningValidator([](FormType type, const auto&) { return type != FormType::MailForm; });
    Open(FormType::MailForm, "b");
    FormManager::SetOpeningValidator(nullptr);
    // A refusal is an ordinary outcome and reports no error. A missing template does, but both
    // leave the chain unchanged.
    EXPECT_EQ(errors.size(), 0u);
    Open(FormType::ChatForm, "c");
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_EQ(Chain(), "NewsForm a");
}

TEST_F(FormsTest, ModalPopupsHoldBackTheOthers) {
    // Gives the second letter of the type of each open popup: l for Alert, r for Trigger, i for
    // Timer. The order is that of the list, not of opening.
    const auto open = [&] {
        std::string all;
        for (const auto type : {PopupType::AlertPopup, PopupType::TriggerPopup, PopupType::TimerPopup})
            if (popups->IsOpened(type)) all += ToString(type).View()[1];
        return all;
    };
    popups->OpenSync(PopupType::TriggerPopup, nullptr);
    popups->OpenSync(PopupType::AlertPopup, New<Note>());
    popups->OpenSync(PopupType::TimerPopup, nullptr);
    // The modal popup doesn't close the one opened before it, but the timer popup requested after
    // it has to wait.
    EXPECT_EQ(open(), "lr");
    popups->CloseSync(PopupType::TriggerPopup);
    EXPECT_EQ(open(), "l");

    // Trigger is closed and Timer is still waiting, so the popup found here is the modal one.
    const auto view = layers->GetLayerRoot(LayerId::Popups)->GetBelow<Popup>();
    const auto context = view->Context().Cast<NotePopupContext>();
    EXPECT_TRUE(context->Enabled());
    context->ClosePopup();
    NextFrame();
    EXPECT_TRUE(context->isClosed);
    EXPECT_FALSE(context->Enabled());
    // Closing the modal popup lets the waiting timer popup open.
    EXPECT_EQ(open(), "i");

    AppViewModel::OnSceneUnloading().Dispatch();
    popups->OpenSync(PopupType::TriggerPopup, nullptr);
    // Unloading has closed the timer popup, and the new request waits for the next scene. It opens
    // as soon as the loading is announced, without a frame.
    EXPECT_EQ(open(), "");
    AppViewModel::OnSceneLoaded().Dispatch();
    EXPECT_EQ(open(), "r");
}

TEST_F(FormsTest, TheWayBackLeadsToTheLastPopupThatIsStillOpen) {
    popups->OpenSync(PopupType::TriggerPopup, nullptr);
    popups->CloseSync(PopupType::AlertPopup);  // This popup isn't open.
    EXPECT_EQ(popups->OpenedPopupType(), PopupType::TriggerPopup);
    popups->OpenSync(PopupType::TimerPopup, nullptr);
    popups->CloseSync(PopupType::TimerPopup);
    // The timer popup was opened last, but it is closed, so the one before it counts again.
    EXPECT_EQ(popups->OpenedPopupType(), PopupType::TriggerPopup);
    popups->CloseSync(PopupType::TriggerPopup);
    EXPECT_FALSE(popups->OpenedPopupType());
}

TEST_F(FormsTest, AScreenThatFailsLeavesTheChainAsItWas) {
    // Opens a screen with a record that its context can't take, and checks that exactly one error
    // is reported.
    const auto fail = [&](FormType type) {
        const auto before = errors.size();
        forms->Open(type, New<OtherRecord>());
        NextFrame();
        EXPECT_EQ(errors.size(), before + 1);
    };
    fail(FormType::NewsForm);
    EXPECT_EQ(Chain(), "");
    // The failed screen must not have switched any layers, and stepping back in an empty chain
    // must do nothing either.
    EXPECT_EQ(heard, "");
    forms->OpenPreviousSync();
    EXPECT_EQ(heard, "");
    Open(FormType::NewsForm, "a");
    Open(FormType::MailForm, "b");
    fail(FormType::NewsForm);  // This screen would use the view of "a".
    fail(FormType::BankForm);
    EXPECT_EQ(Chain(), "NewsForm MailForm b");
    EXPECT_TRUE(layers->GetLayerCamera(LayerId::Forms)->IsEnabled());
    // The way back still leads to "a" with its own record, even though a failed screen of the same
    // type came in between.
    forms->OpenPreviousSync();
    EXPECT_EQ(Chain(), "NewsForm a");
}

TEST_F(FormsTest, APopupThatFailsHoldsNothingBack) {
    // With nothing in the way the popup opens at once, so the exception reaches the caller.
    EXPECT_THROW(popups->OpenSync(PopupType::AlertPopup, New<OtherRecord>()), InvalidCastException);
    popups->OpenSync(PopupType::AlertPopup, New<Note>("fails"));
    // The modal popup is open, so this request has to wait and nothing is thrown here.
    popups->OpenSync(PopupType::AlertPopup, New<OtherRecord>());
    popups->OpenSync(PopupType::TriggerPopup, nullptr);
    EXPECT_FALSE(popups->IsOpened(PopupType::TriggerPopup));
    // Closing throws in OnClosed, and then the waiting popup fails because of its record. These
    // are the two errors counted below, and the trigger popup must open in spite of both.
    popups->CloseSync(PopupType::AlertPopup);
    EXPECT_FALSE(popups->IsOpened(PopupType::AlertPopup));
    EXPECT_TRUE(popups->IsOpened(PopupType::TriggerPopup));
    EXPECT_EQ(errors.size(), 2u);
}

}
}
