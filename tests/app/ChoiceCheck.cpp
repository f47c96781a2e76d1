/*
 * Changes the fields and sliders of the open screen and compares snapshots to see whether the
 * values survive a refresh and a visit to another form. Read takes a snapshot, Others proposes
 * different values, and Choose writes values back, all keyed by path. A control that moves to
 * another path therefore counts as gone. The order matters: the old values must be read before the
 * first change, because they are restored at the end.
 */
#include "app/ChoiceCheck.h"

#include <cmath>
#include <map>

#include "engine/Engine.h"
#include "engine/graphics/Canvas.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/InputField.h"
#include "screens/controls/InputControls.h"
#include "view/binding/DataContext.h"
#include "view/binding/WidgetBindings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

namespace {

/// The values of fields, sliders, tabs and lists, by the path of their node.
using Choices = std::map<std::string, std::string>;

template <class T, class Use>
void ForEach(Use use) {
    for (auto* canvas : Canvas::AllRoots())
        for (const auto& each : canvas->Node()->GetAllBelow<T>())
            if (each) use(*each);
}

void Wait() {
    // A changed value may need more than one frame to pass through bindings and contexts.
    for (int i = 0; i < 4; ++i) Engine::Frame();
}

// Naming the inherited method through a derived class satisfies the rule for protected access. The
// pointer still belongs to Context, so it works on any context, and no Opened is ever created.
struct Opened : Context {
    static List<Ref<Context>> ChildrenOf(const Context& context) { return (context.*&Opened::GetChildren)(); }
};

/// Calls `visit` for each visible context, with its path.
template <class Visit>
void EachBelow(const Ref<Context>& context, const std::string& place, const Visit& visit) {
    if (!context || !context->Enabled()) return;
    visit(context, place);
    auto below = Opened::ChildrenOf(*context);
    // Entries of a list are numbered after the children: with two children, the first entry gets
    // "/2".
    if (const auto list = context.As<ContextListBase>()) below.AddRange(list->GetContexts());
    for (int32_t i = 0; i < below.Count(); ++i) EachBelow(below[i], place + "/" + std::to_string(i), visit);
}
template <class Visit>
void EachContext(const Visit& visit) {
    ForEach<DataContext>([&](const DataContext& data) {
        EachBelow(data.Context(), std::string(data.Node()->Path().View()), visit);
    });
}

Choices Read() {
    Choices choices;
    EachContext([&](const Ref<Context>& context, const std::string& place) {
        // The suffix keeps this key apart from those of fields and sliders, which are plain node
        // paths.
        if (const auto tabs = context.As<TabsContext>()) choices[place + " (tab)"] = std::to_string(tabs->Index());
        if (const auto list = context.As<DropDownContext>()) choices[place + " (list)"] = std::to_string(list->Index());
    });
    ForEach<InputField>([&](const InputField& field) {
        // A password field may lose its text.
        if (!field.IsPassword()) choices[std::string(field.Node()->Path().View())] = std::string(field.Text().View());
    });
    ForEach<UUISliderBinding>([&](const UUISliderBinding& slider) {
        choices[std::string(slider.Node()->Path().View())] = std::to_string(slider.UiSliderReceiver->Value());
    });
    return choices;
}

void Choose(const Choices& choices) {
    const auto choose = [&](const SceneNode& node, auto set) {
        if (const auto found = choices.find(std::string(node.Path().View())); found != choices.end())
            set(found->second);
    };
    // Fields come before sliders, so a slider has the last word on the number beside it.
    ForEach<InputField>([&](InputField& field) {
        choose(*field.Node(), [&](const std::string& text) { field.SetText(text); });
    });
    ForEach<UUISliderBinding>([&](UUISliderBinding& slider) {
        choose(*slider.Node(), [&](const std::string& value) { slider.UiSliderReceiver->SetValue(std::stof(value)); });
    });
    Wait();
}

/// Returns values that differ from those that a screen would suggest.
Choices Others() {
    Choices choices;
    ForEach<InputField>([&](const InputField& field) {
        // A slider sets the number beside it, so number fields are skipped.
        if (field.Content != InputContent::Integer && field.CanBeUsed())
            choices[std::string(field.Node()->Path().View())] = "3";
    });
    ForEach<UUISliderBinding>([&](const UUISliderBinding& slider) {
        const auto& shown = *slider.UiSliderReceiver;
        // For a range of 0 to 10, this gives 5, or 6 if the slider already stands at 5.
        const float middle = std::floor((shown.MinValue() + shown.MaxValue()) / 2);
        choices[std::string(slider.Node()->Path().View())] =
            std::to_string(middle == shown.Value() ? middle + 1 : middle);
    });
    return choices;
}

}

std::vector<std::string> ChoiceCheck::Faults() {
    const auto before = Read(), others = Others();
    if (others.empty() || AppViewModel::Alerts()->OpenedPopupType())
        return {};  // the player must answer the open question first
    Choose(others);
    // The values are read back instead of taken from `others`, since the screen may have adjusted
    // them. This also adds tabs, lists and number fields to the comparison.
    const auto chosen = Read();
    std::vector<std::string> faults;
    const auto compare = [&](const char* after) {
        Wait();
        const auto now = Read();
        for (const auto& [place, choice] : chosen)
            if (const auto found = now.find(place); found == now.end())
                faults.push_back(place + " is gone after " + after);
            else if (found->second != choice)
                faults.push_back(place + " forgets '" + choice + "' after " + after + ": '" + found->second + "'");
    };
    EachContext([](const Ref<Context>& context, const std::string&) {
        if (const auto refreshable = context.As<RefreshableContext>()) refreshable->MarkAsDirty();
    });
    compare("a refresh");
    const auto forms = AppViewModel::Forms();
    // The visit is skipped while a popup covers the form, and also if the refresh has already lost
    // something.
    const bool isCovered = AppViewModel::Popups()->OpenedPopupType() || AppViewModel::ModalPopups()->OpenedPopupType();
    if (faults.empty() && !isCovered && forms->CurrentForm()) {
        forms->Open(FormType::CurrentUserInfoForm);
        Wait();
        forms->OpenPrevious();
        compare("a look at another screen");
    }
    // This restores fields and sliders only, as Choose ignores the entries for tabs and lists.
    Choose(before);
    return faults;
}

}
