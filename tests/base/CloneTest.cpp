/*
 * Checks that a clone is a deep copy, made through the member tables registered below. The first
 * test fills a tree, clones it, then changes the original and expects the old values in the copy.
 * The second expects a circle of references to be refused.
 */
#include "base/Clone.h"

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/Register.h"

namespace vantrel {
namespace {

class Leaf : public Object {
    VANTREL_OBJECT(Leaf)
    int32_t Value = 1;
};
class NamedLeaf : public Leaf {
    VANTREL_OBJECT(NamedLeaf)
    String Name;
};
class Tree : public Object {
    VANTREL_OBJECT(Tree)
    String Title;
    std::optional<int32_t> Level = 3;
    Ref<Leaf> Best;
    List<Ref<Leaf>> Leaves = List<Ref<Leaf>>::New();
    Dictionary<String, List<Ref<Leaf>>> ByName;
    HashSet<int32_t> Seen;
    // The table below leaves this out, so a clone has the initial 5 even when the original holds
    // 6.
    int32_t NotInTheTable = 5;
    Ref<Tree> Parent;
};
VANTREL_TYPE(Leaf, Object, FIELD(Value, "v"))
VANTREL_TYPE(NamedLeaf, Leaf, HIDDEN(Name))
VANTREL_TYPE(Tree, Object,
    FIELD(Title),
    FIELD(Level),
    FIELD(Best),
    FIELD(Leaves),
    PROPERTY(ByName),
    HIDDEN(Seen),
    HIDDEN(Parent))

TEST(Clone, SharesNothingThatCanChange) {
    auto named = New<NamedLeaf>();
    named->Name = "a";
    auto tree = New<Tree>();
    tree->Title = "t";
    // Differs from the initial 3, so an empty level in the copy shows that emptiness is copied
    // too. The null `Leaves` does the same for lists.
    tree->Level = {};
    tree->Best = named;
    tree->Leaves = nullptr;
    tree->ByName = {{"x", {named, nullptr}}, {"y", nullptr}};
    tree->Seen = {4};
    tree->NotInTheTable = 6;

    const Ref<Tree> copy = Clone(Ref<const Tree>(tree));
    named->Name = "changed";
    named->Value = 2;
    // Empties only the original's list. The copy still has both entries, the second of them null.
    tree->ByName["x"].Clear();
    tree->ByName.Remove("y");
    tree->Seen.Add(5);

    EXPECT_EQ(copy->Title, "t");
    EXPECT_FALSE(copy->Level);
    EXPECT_TRUE(copy->Leaves.IsNull());
    ASSERT_TRUE(copy->Best.Is<NamedLeaf>());  // The copy has the run-time type, with all its members.
    EXPECT_EQ(copy->Best.As<NamedLeaf>()->Name, "a");
    ASSERT_EQ(copy->ByName.Count(), 2);
    ASSERT_EQ(copy->ByName["x"].Count(), 2);
    EXPECT_EQ(copy->ByName["x"][0]->Value, 1);
    EXPECT_FALSE(copy->ByName["x"][1]);
    EXPECT_TRUE(copy->ByName["y"].IsNull());
    EXPECT_EQ(copy->Seen.Count(), 1);
    EXPECT_EQ(copy->NotInTheTable, 5);

    const List<List<Ref<Leaf>>> lists = {{named}};
    const auto listsCopy = Clone(lists);
    EXPECT_NE(listsCopy[0], lists[0]);
    // The leaf inside the nested lists is a new object as well.
    EXPECT_NE(listsCopy[0][0], lists[0][0]);
    EXPECT_FALSE(Clone(Ref<Tree>()));
}

TEST(Clone, OfACircleThrows) {
    auto tree = New<Tree>();
    tree->Parent = tree;
    EXPECT_THROW(Clone(tree), InvalidOperationException);
    // A tree that holds a reference to itself would never be freed.
    tree->Parent = nullptr;
}

}
}
