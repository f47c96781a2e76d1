/*
 * Checks how contexts offer their values to the widgets: properties that tell of changes, paths
 * that find properties, lists, inner contexts and commands by name, parts that are enabled with
 * their owner, lists that keep a row with its item, and taps that are refused while a command
 * runs. ScreenContext is the root from which the paths start, and Binding counts how often it is
 * told to look again. The list tests fill rows with numbers and compare the counts that the rows
 * then hold.
 */
#include "viewmodel/Context.h"

#include "base/Register.h"
#include "core/CoreFixture.h"
#include "net/WrapperCmd.h"
#include "services/text/LocalizerWrapper.h"
#include "viewmodel/VariableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {
namespace {

class RowContext : public Context {
    VANTREL_OBJECT(RowContext)
    IntProperty Count;
    // Lists fill a row with its item through this method. A negative count throws before the
    // property changes, which lets a test make one row of a list fail.
    void Set(int32_t count) {
        if (count < 0) throw ArgumentException("count");
        Count.Set(count);
    }
};
VANTREL_TYPE(RowContext, Context, FIELD(Count))

class ScreenContext : public Context {
    VANTREL_OBJECT(ScreenContext)
    StringProperty Title;
    Property<Ref<RowContext>> Selected;
    Child<VariableContext<RowContext>> Slot;
    Child<ContextList<RowContext>> Rows;
    // Registered as hidden, so the screen doesn't enable it, unlike Slot and Rows.
    Ref<RowContext> Spare;
    // A plain number instead of a property. A path finds it all the same, and GetRawValue reads
    // it.
    int32_t Level = 5;
    int32_t Clicked = 0;
    void OnClick(int32_t by) { Clicked += by; }
};
VANTREL_TYPE(ScreenContext, Context,
    FIELD(Title), FIELD(Selected), FIELD(Slot), FIELD(Rows), HIDDEN(Spare), FIELD(Level), METHOD(OnClick))

struct Binding : Implements<Object, IBinding> {
    void ResetContext() override {}
    // Called when a replaceable part on the path changes. The tests compare the count to see that
    // one change is told once.
    void UpdateContext() override { ++updates; }
    int updates = 0;
};

// A name that begins with a bracket is an index of one digit: [1] gives '1' - '0' = 1. Other names
// get -1. No name may be empty, since its first character is read.
std::vector<PathStep> Path(std::initializer_list<const char*> names) {
    std::vector<PathStep> path;
    for (const std::string_view name : names)
        path.push_back({name, name.front() == '[' ? name[1] - '0' : -1});
    return path;
}

struct ContextTest : CoreFixture {
    const Ref<ScreenContext> screen = New<ScreenContext>();
    const Ref<Binding> binding = New<Binding>();

    FoundProperty Find(std::initializer_list<const char*> names) { return screen->FindProperty(Path(names), binding); }
    static std::vector<int32_t> Counts(const List<Ref<Context>>& rows) {
        std::vector<int32_t> counts;
        for (const auto& row : rows) counts.push_back(row.Cast<RowContext>()->Count);
        return counts;
    }
};

TEST_F(ContextTest, PropertiesTellOfChangesOnly) {
    int told = 0;
    const Action<> count = [&] { ++told; };

    FloatProperty number(1);
    number.OnChange.Subscribe(count);
    // Floats just above 1 lie about 0.00000012 apart, so this literal is rounded to 1 and nothing
    // changes. The 1.000001f below is eight such steps away and counts as a change.
    EXPECT_FALSE(number.Set(1.00000005f));
    // Returns false because the value is the same, but still calls the handlers, so told becomes
    // 1.
    EXPECT_FALSE(number.SetAndNotify(1));
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(number.Set(1.000001f));
    EXPECT_EQ(told, 2);
    number.OnChange.Unsubscribe(count);
    number.Set(7);
    EXPECT_EQ(told, 2);

    StringProperty text;
    EXPECT_TRUE(text.Set(""));
    EXPECT_FALSE(text.Set(""));
    EXPECT_FALSE(text.SetLocalizedValue(""));  // An empty key doesn't mean that a text is missing.
    // A handler can't set the property that is just calling it: the inner Set is refused and the
    // value stays 1.5.
    text.OnChange.Subscribe([&] { EXPECT_FALSE(text.Set("inner")); });
    text.Set(1.5);
    EXPECT_EQ(text.Value(), "1.5");

    const auto language = New<LocalizerWrapper>(Culture::Invariant());
    language->Init("en");
    // The localizer is shared by the whole process, so it is taken away again below, before other
    // tests run.
    Localizer::Init(language);
    StringProperty answer;
    EXPECT_TRUE(answer.SetLocalizedValue("global-app_yes"));
    EXPECT_TRUE(answer.Set("other"));
    // A plain text makes the property forget its key, so the same key counts as a change again.
    EXPECT_TRUE(answer.SetLocalizedValue("global-app_yes"));
    EXPECT_EQ(answer.Value(), "Yes");
    Localizer::Init(nullptr);

    IntProperty failing;
    const Action<> fail = [] { throw Exception("handler"); };
    failing.OnChange.Subscribe(fail);
    EXPECT_THROW(failing.Set(1), Exception);
    failing.OnChange.Unsubscribe(fail);
    // The exception of a handler leaves through Set. The property must not stay in the state in
    // which it refuses new values.
    EXPECT_TRUE(failing.Set(2));
}

TEST_F(ContextTest, WrappedPropertyFollowsItsOwner) {
    int told = 0;
    {
        WrapperProperty<String> title(screen, screen->Title);
        title.OnChange.Subscribe([&] { ++told; });
        // The wrapper refuses values of its own and follows screen->Title.
        EXPECT_FALSE(title.Set("mine"));
        screen->Title.Set("theirs");
        EXPECT_EQ(title.Value(), "theirs");
        EXPECT_EQ(told, 1);
    }
    // The wrapper is destroyed here, so its owner must no longer reach it or its handler.
    screen->Title.Set("nobody listens");
    EXPECT_EQ(told, 1);
}

TEST_F(ContextTest, PathsLeadThroughWhatMayBeReplaced) {
    EXPECT_EQ(Find({"Title"}).Get(), &screen->Title);
    EXPECT_EQ(Find({"Level"})->GetRawValue().To<int32_t>(), 5);
    // An unknown name gives an empty result, even with more steps behind it. A known part that
    // holds nothing at the moment throws instead, as below.
    EXPECT_FALSE(Find({"Missing"}));
    EXPECT_FALSE(Find({"Missing", "Count"}));

    for (const auto* way : {"Selected", "Slot"}) {
        binding->updates = 0;
        // Although the lookup throws, it has already linked the binding to the empty part. That is
        // how the binding learns that a row has arrived and that it can look again.
        EXPECT_THROW(Find({way, "Count"}), NotFoundException);
        const auto row = New<RowContext>();
        screen->Selected.Set(row);
        screen->Slot->SetValue(row);
        // Both parts have received the row, but one update is counted: the part on the path of the
        // latest lookup tells the binding, and in the second pass Selected no longer does.
        EXPECT_EQ(binding->updates, 1) << way;
        EXPECT_EQ(Find({way, "Count"}).Get(), &row->Count);
        screen->Selected.Set(nullptr);
        screen->Slot->SetValue(nullptr);
        EXPECT_EQ(binding->updates, 2) << way;
    }

    EXPECT_THROW(Find({"Rows", "[1]", "Count"}), NotFoundException);
    screen->Rows->Set(List<int32_t>{10, 20});
    // The count was 2 after the second pass. Filling the list adds one, although two rows arrive.
    EXPECT_EQ(binding->updates, 3);
    EXPECT_EQ(Find({"Rows", "[1]", "Count"}).As<IntProperty>()->Value(), 20);
    EXPECT_EQ(screen->FindCollection(Path({"Rows"}), binding)->Count(), 2);
    EXPECT_EQ(screen->FindInnerContext(Path({"Rows", "[0]"}), binding), screen->Rows->Item(0));
}

TEST_F(ContextTest, CommandsAreCalledWithTheirArguments) {
    const auto command = screen->FindCommand(Path({"OnClick"}), binding);
    ASSERT_EQ(command.Parameters().size(), 1u);
    command.Execute({Value::Of(3)});
    EXPECT_EQ(screen->Clicked, 3);
    // OnClick takes one argument, so a call without any is refused.
    EXPECT_THROW(command.Execute(), ArgumentException);
    EXPECT_FALSE(screen->FindCommand(Path({"Title"}), binding));
}

TEST_F(ContextTest, PartsAreEnabledWithTheirContext) {
    screen->Spare = New<RowContext>();
    screen->Slot->SetValue(New<RowContext>());
    screen->Rows->Set(List<int32_t>{1});
    screen->Enable();
    EXPECT_TRUE(screen->Slot->Value()->Enabled());
    EXPECT_TRUE(screen->Rows->Enabled());
    EXPECT_FALSE(screen->Spare->Enabled());

    const auto old = screen->Slot->Value();
    // In an enabled screen a replacement disables the old row and enables the new one. The old row
    // is held in a variable to be asked afterwards.
    screen->Slot->SetValue(New<RowContext>());
    EXPECT_FALSE(old->Enabled());
    EXPECT_TRUE(screen->Slot->Value()->Enabled());
    screen->Disable();
    EXPECT_FALSE(screen->Slot->Value()->Enabled());
    EXPECT_FALSE(screen->Rows->Item(0)->Enabled());
}

TEST_F(ContextTest, RowsStayWithTheirItems) {
    auto& rows = *screen->Rows;
    screen->Enable();
    // Each entry is a sign for the event, + for added, = for updated and - for removed, with the
    // counts of its rows at that moment.
    std::vector<std::pair<char, std::vector<int32_t>>> told;
    rows.Added.Subscribe([&](const auto& batch) { told.emplace_back('+', Counts(batch)); });
    rows.Updated.Subscribe([&](const auto& batch) { told.emplace_back('=', Counts(batch)); });
    rows.Removed.Subscribe([&](const auto& batch) { told.emplace_back('-', Counts(batch)); });
    // Clears the record after comparing, so each check sees just the events since the one before.
    const auto expect = [&](std::vector<std::pair<char, std::vector<int32_t>>> expected) {
        EXPECT_EQ(told, expected);
        told.clear();
    };

    rows.Set(List<int32_t>{1, 2, 3});
    expect({{'+', {1, 2, 3}}});
    const auto first = rows[0], third = rows[2];
    // Item 3 keeps its row, which moves from place 2 to place 0. Item 4 takes over an existing
    // row, so nothing is added, and the row left over is disabled.
    rows.Set(List<int32_t>{3, 4});
    expect({{'=', {3, 4}}, {'-', {3}}});
    EXPECT_EQ(rows[0], third);
    EXPECT_TRUE(third->Enabled());
    EXPECT_FALSE(first->Enabled());
    EXPECT_EQ(rows.CountProperty, 2);

    // A positive result puts b first, so larger counts come first: 3, 9, 7 becomes 9, 7, 3.
    rows.SetComparer([](const RowContext& a, const RowContext& b) { return b.Count - a.Count; });
    rows.Set(List<int32_t>{3, 9, 7});
    EXPECT_EQ(Counts(rows.GetContexts()), (std::vector{9, 7, 3}));
    EXPECT_EQ(rows[2], third);
    rows.Add(List<int32_t>{8});
    // Add appends its rows without sorting, so 8 stays behind 3.
    EXPECT_EQ(Counts(rows.GetContexts()), (std::vector{9, 7, 3, 8}));

    // A row that fails is left out. The error is logged only once.
    for (int i = 0; i < 3; ++i) rows.Set(List<int32_t>{5, -1, 6});
    // The -1 throws in RowContext::Set, which leaves 5 and 6, sorted by the comparer.
    EXPECT_EQ(Counts(rows.GetContexts()), (std::vector{6, 5}));
    EXPECT_EQ(errors.size(), 1u);
    rows.Clear();
    EXPECT_EQ(rows.CountProperty, 0);
}

/// A command that ends when the test calls `End`.
struct LateCmd : CmdCallbacks<LateCmd, BaseWrapperCmd> {
    LateCmd() : CmdCallbacks("Late") {}
    void Execute() override { Begin(); }
    using BaseWrapperCmd::End;
};

class ButtonContext : public Context {
    VANTREL_OBJECT(ButtonContext)
    int answers = 0;
    // Returns whether the command was accepted. The answer is counted when the command ends with
    // success.
    bool Tap(const Ref<LateCmd>& cmd) { return Do(cmd, [this] { ++answers; }); }
    void TapAndAgree(const Ref<LateCmd>& cmd) { Ask("Really?", cmd); }
    using Context::ShowAnother;
};
VANTREL_TYPE(ButtonContext, Context)

TEST_F(ContextTest, ATapCountsOnceUntilItIsAnswered) {
    const auto button = New<ButtonContext>();
    button->Enable();
    const auto ask = [&] {
        const auto cmd = New<LateCmd>();
        EXPECT_TRUE(button->Tap(cmd));
        return cmd;
    };

    const auto first = ask();
    EXPECT_TRUE(button->IsBusy);
    EXPECT_FALSE(button->Tap(New<LateCmd>()));
    // A busy button must stop before it asks, because a dialog can't be opened here.
    EXPECT_NO_THROW(button->TapAndAgree(New<LateCmd>())) << "This test has no dialogs";
    first->End(true);
    EXPECT_FALSE(button->IsBusy);
    EXPECT_EQ(button->answers, 1);
    // A failure frees the button as well, but isn't counted as an answer.
    ask()->End(false);
    EXPECT_FALSE(button->IsBusy);
    EXPECT_EQ(button->answers, 1);

    // A late answer must not change the button if it already shows something else.
    const auto old = ask();
    // Frees the button while the old command still runs. From here on the old answer may neither
    // end the new wait nor be counted.
    button->ShowAnother();
    const auto current = ask();
    old->End(true);
    EXPECT_TRUE(button->IsBusy);
    EXPECT_EQ(button->answers, 1);
    // Disabling gives up the wait, so the answer that follows has no effect.
    button->Disable();
    current->End(true);
    EXPECT_FALSE(button->IsBusy);
    EXPECT_EQ(button->answers, 1);
}

class OtherRowContext : public RowContext {
    VANTREL_OBJECT(OtherRowContext)
};
VANTREL_TYPE(OtherRowContext, RowContext)

struct RowData : Implements<Object, ITypedContextData> {
    // Declares the two methods that are defined below the struct.
    VANTREL_SHOWN
    explicit RowData(int32_t n) : number(n) {}
    int32_t number;
};
// Odd numbers are shown by an OtherRowContext, even ones by a RowContext.
const TypeInfo& RowData::RelatedContextType() const {
    return number % 2 ? OtherRowContext::ThisType : RowContext::ThisType;
}
// The cast holds because both kinds that RelatedContextType returns are RowContexts.
void RowData::SetTo(Context& context, const UserReadGuard*) { static_cast<RowContext&>(context).Set(number); }

TEST_F(ContextTest, DynamicListsShowEachKindByItsContext) {
    const auto rows = New<DynamicContextList<RowContext>>();
    rows->Set(List{New<RowData>(2), New<RowData>(4)});
    rows->Enable();
    const auto first = (*rows)[0], second = (*rows)[1];
    // The 6 is even like the 2, so the first row is reused. The 7 needs another type than the 4,
    // so the second row is replaced and disabled.
    rows->Set(List{New<RowData>(6), New<RowData>(7)});
    EXPECT_EQ((*rows)[0], first);
    EXPECT_TRUE((*rows)[1].Is<OtherRowContext>());
    EXPECT_FALSE(second->Enabled());
}

}
}
