#include "engine/resources/TemplateReader.h"

#include <yaml-cpp/eventhandler.h>
#include <yaml-cpp/yaml.h>

#include <sstream>

#include "base/Exception.h"
#include "base/ListStorage.h"
#include "base/Registry.h"
#include "base/text/Format.h"
#include "engine/Layers.h"
#include "engine/nodes/NodeCopier.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/nodes/TextValue.h"
#include "engine/resources/NamedValues.h"
#include "engine/resources/ResourceStore.h"

namespace vantrel {

namespace {

class ParsedText final : public Object {
public:
    explicit ParsedText(YAML::Node root) : Root(std::move(root)) {}
    YAML::Node Root;
};

const YAML::Node& RootOf(const Object& parsed) { return static_cast<const ParsedText&>(parsed).Root; }

/// Returns the text value that belongs to `name` in a YAML map. Returns an empty string if there is none.
std::string_view TextAt(const YAML::Node& text, const char* name) {
    if (!text.IsMap()) return {};
    const auto value = text[name];
    return value && value.IsScalar() ? std::string_view(value.Scalar()) : std::string_view();
}

/// Splits the name of a component, such as "Text#2", into its class and its number. The number is 1 if the name has
/// none.
std::pair<std::string_view, int> SplitName(std::string_view name) {
    const auto mark = name.find('#');
    if (mark == name.npos) return {name, 1};
    int32_t number = 0;
    return {name.substr(0, mark), ReadText(Int32Type, name.substr(mark + 1), &number) ? number : 0};
}

/// Finds a class by its name, such as "Canvas". Ignores a namespace before the name, as in "Engine.Canvas", because
/// templates of other servers can contain it. If several classes have this name, only those derived from `base` count.
/// Returns null if none or several of them are left. A class with a unique name is returned even if it isn't derived
/// from `base`, so the caller must check this.
const TypeInfo* FindClass(std::string_view name, const TypeInfo& base) {
    name.remove_prefix(name.find_last_of(".+") + 1);  // "Outer+Inner" is a class inside another one
    // `Find` returns null if several classes in the program have this name.
    if (const auto* found = Types::Find(name)) return found;
    // Several classes have this name. Use the only one that is derived from `base`.
    const TypeInfo* only = nullptr;
    for (const auto* type : Registered<TypeInfo>()) {
        if (name != type->name || !type->Is(base)) continue;
        if (only) return nullptr;
        only = type;
    }
    return only;
}

/// Returns the first component of the class `type` if `number` is 1, the second if it is 2, and so on. Components of
/// derived classes don't count, because templates call them by the names of their own classes. Returns null if the node
/// has fewer components of this class.
Component* FindNumbered(const SceneNode& node, const TypeInfo& type, int number) {
    for (const auto& component : node.GetAll<Component>())
        if (&component->GetType() == &type && --number == 0) return component.Get();
    return nullptr;
}

/// Returns "Offer" for "Shop/Offer.yaml".
String BaseName(const String& file) {
    auto name = file.View();
    name.remove_prefix(name.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

/// Sets the `Ref` at the address `to` to `object`. `type` is the class or interface that the `Ref` refers to. It is
/// only known at run time, so this function can't use the assignment of `Ref`, and counts the references itself.
void SetReference(const TypeInfo& type, void* to, const Ref<Object>& object) {
    auto* target = static_cast<RefTarget*>(object ? type.fromObject(object.Get()) : nullptr);
    if (target) object->AddRef();
    if (auto* old = std::exchange(*static_cast<RefTarget**>(to), target)) old->AsObject().Release();
}

/// Throws if the YAML text uses anchors. In YAML, `&name` names a part of the text, and `*name` repeats this part. A
/// part that repeats itself would make the template endless.
void RefuseAnchors(const std::string& text) {
    // The parser calls one of these functions for each part of the text. `anchor` is 0 if the part has no anchor.
    struct Refusal final : YAML::EventHandler {
        static void Check(const YAML::Mark& mark, YAML::anchor_t anchor) {
            if (anchor) throw YAML::ParserException(mark, "parts can't be used again by & and *, only by 'from'");
        }
        void OnDocumentStart(const YAML::Mark&) override {}
        void OnDocumentEnd() override {}
        void OnNull(const YAML::Mark& mark, YAML::anchor_t anchor) override { Check(mark, anchor); }
        void OnAlias(const YAML::Mark& mark, YAML::anchor_t anchor) override { Check(mark, anchor); }
        void OnScalar(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor, const std::string&) override {
            Check(mark, anchor);
        }
        void OnSequenceStart(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor,
                             YAML::EmitterStyle::value) override {
            Check(mark, anchor);
        }
        void OnSequenceEnd() override {}
        void OnMapStart(const YAML::Mark& mark, const std::string&, YAML::anchor_t anchor,
                        YAML::EmitterStyle::value) override {
            Check(mark, anchor);
        }
        void OnMapEnd() override {}
    } refusal;
    std::istringstream stream(text);
    YAML::Parser(stream).HandleNextDocument(refusal);
}

int32_t LevelOf(const SceneNode* node) {
    int32_t level = 0;
    for (; node; node = node->Parent().Get()) ++level;
    return level;
}

// The largest template that is accepted. Real screens are much smaller. Without a limit, a harmful file could fill the
// memory.
constexpr int32_t MaxNodes = 50'000, MaxLevels = 200;

constexpr SceneNode* NoNode = nullptr;

/// Contains a value of a type that is only known at run time.
class Variable {
public:
    explicit Variable(const TypeInfo& type)
        : _traits(type.Variable()), _data(new std::max_align_t[1 + _traits.size / sizeof(std::max_align_t)]()) {
        if (_traits.construct) _traits.construct(At(), 1);
    }
    ~Variable() {
        if (_traits.destroy) _traits.destroy(At(), 1);
    }
    Variable(const Variable&) = delete;
    void* At() const noexcept { return _data.get(); }

private:
    const ElementTraits& _traits;
    // The memory of the value. It consists of `std::max_align_t`, because their alignment fits all usual types. It
    // starts with zero bytes, which are already the default value of a type without `construct`.
    std::unique_ptr<std::max_align_t[]> _data;
};

}

/// Counts `node` and all nodes below it, and the levels of this tree.
TemplateReader::TemplateSize TemplateReader::TemplateSize::Of(const SceneNode& node) {
    TemplateSize all;  // starts with one node and one level, for `node` itself
    for (const auto& child : node.Children()) {
        const auto part = Of(*child);
        all.Nodes += part.Nodes;
        all.Levels = std::max(all.Levels, part.Levels + 1);
    }
    return all;
}

TemplateReader::TemplateReader(const String& file, ResourceStore& store) : _file(file), _store(store) {}
TemplateReader::~TemplateReader() = default;

/// Parses a YAML text. `file` is only used in the message of the exception if the text is invalid.
Ref<Object> TemplateReader::Parse(const String& file, const std::string& text) {
    try {
        // A text without '&' can't define anchors.
        if (text.find('&') != text.npos) RefuseAnchors(text);
        return New<ParsedText>(YAML::Load(text));
    } catch (const YAML::Exception& e) {
        throw FormatException(Format("{0}:{1}: {2}", file, e.mark.line + 1, e.msg));
    }
}

const TypeInfo* TemplateReader::AssetClass(const Object& parsed) {
    const auto& root = RootOf(parsed);
    if (!root.IsMap() || root.size() != 1) return nullptr;
    const auto* type = FindClass(root.begin()->first.Scalar(), EngineAsset::ThisType);
    return type && type->Is(EngineAsset::ThisType) ? type : nullptr;
}

bool TemplateReader::ReportMistake(const YAML::Node& at, std::string_view what) {
    const int line = at.Mark().line + 1;
    _mistakes.push_back(
        Format("{0}:{1}: {2}{3}: {4}", _file, line, _node ? _node->Path() : String("(top)"), _currentField, what));
    return false;
}

/// Sets the fields last, so that they can refer to any node.
Ref<SceneNode> TemplateReader::ReadNode(const Object& parsed, const Action<const Ref<SceneNode>&>& onCreated) {
    const auto& root = RootOf(parsed);
    const auto node = MakeNode(root, NoNode);
    // A root without a name gets the name of the file. If the root was copied from another template with `from`, it
    // would otherwise keep the name of that template.
    if (TextAt(root, "name").empty()) node->SetName(BaseName(_file));
    if (onCreated) onCreated(node);
    SetAllFields();
    return node;
}

/// Creates all nodes of a scene.
List<Ref<SceneNode>> TemplateReader::ReadNodes(const Object& parsed) {
    const auto& root = RootOf(parsed);
    auto nodes = List<Ref<SceneNode>>::New();
    if (!root.IsSequence()) ReportMistake(root, "a scene is a list of nodes");
    else
        for (const auto& node : root) nodes.Add(MakeNode(node, NoNode));
    SetAllFields();
    return nodes;
}

/// Creates an asset from YAML text of the form `Class: {Field: value}`. Reports a mistake and returns null if the class
/// is neither `type` nor derived from it.
Ref<EngineAsset> TemplateReader::ReadAsset(const Object& parsed, const TypeInfo& type) {
    const auto& root = RootOf(parsed);
    if (!root.IsMap() || root.size() != 1) {
        ReportMistake(root, "an asset must consist of one class with its fields");
        return nullptr;
    }
    const auto entry = *root.begin();
    const auto* found = FindClass(entry.first.Scalar(), EngineAsset::ThisType);
    if (!found || !found->Is(type) || !found->create) {
        ReportMistake(entry.first, Format("there is no class {0}, or it isn't a {1}", entry.first.Scalar(), type.name));
        return nullptr;
    }
    const auto asset = Ref<Object>::Adopt(found->create()).Cast<EngineAsset>();
    asset->SetName(BaseName(_file));
    SetLater(asset, NoNode, entry.first.Scalar(), entry.second);
    SetAllFields();
    asset->WhenRead();
    return asset;
}

/// Creates a node with its children. If the text contains `from: Other/Template`, copies that template and then changes
/// the copy. If `parent` is null, the new node is the root of the template.
Ref<SceneNode> TemplateReader::MakeNode(const YAML::Node& text, SceneNode* parent) {
    Ref<SceneNode> node;
    if (const auto from = TextAt(text, "from"); !from.empty()) {
        const auto original = _store.LoadWhole(from);
        if (original) {
            CheckSize(text, TemplateSize::Of(*original), parent);
            node = NodeCopier::Copy(*original);
        } else {
            ReportMistake(text["from"], Format("there is no template {0}, or it contains this template", from));
        }
    }
    const bool isCopy = static_cast<bool>(node);
    if (!isCopy) {
        const TemplateSize oneNode{};
        CheckSize(text, oneNode, parent);
        node = SceneNode::MakeTemplate(parent ? String("Node") : BaseName(_file));
    }
    if (parent) {
        parent->AddTemplate(node);
        // A new node gets the layer of its parent. The nodes of a copy keep their own layers.
        if (!isCopy) node->SetLayer(parent->Layer());
    }
    FillNode(text, *node, isCopy);
    return node;
}

void TemplateReader::CheckSize(const YAML::Node& at, const TemplateSize& added, const SceneNode* parent) {
    _nodes += added.Nodes;
    if (_nodes > MaxNodes || LevelOf(parent) + added.Levels > MaxLevels)
        throw FormatException(
            Format("{0}:{1}: the template has too many nodes or levels", _file, at.Mark().line + 1));
}

void TemplateReader::SetLater(const Ref<Object>& owner, SceneNode* node, std::string_view ownerName,
                              const YAML::Node& text, std::string_view onlyField) {
    // The header only declares `YAML::Node`, so `PendingFields` can't contain the text itself, only its index.
    _pendingTexts.push_back(text);
    _pending.push_back({.owner = owner,
                        .node = node,
                        .ownerName = std::string(ownerName),
                        .textIndex = _pendingTexts.size() - 1,
                        .onlyField = std::string(onlyField)});
}

/// Reads the description of a node. Names in lower case are settings of the node, for example `layer`. Other names are
/// components, for example `Image`. `isCopy` is true if the node was copied from another template, so that it may
/// already have children.
void TemplateReader::FillNode(const YAML::Node& text, SceneNode& node, bool isCopy) {
    // Messages about mistakes contain the path of `_node`. Restore the outer node at the end, because this function
    // also runs for each child while its parent is being read.
    const auto* outerNode = std::exchange(_node, &node);
    if (!text.IsMap()) {
        ReportMistake(text, "a node must consist of names and values");
        _node = outerNode;
        return;
    }
    for (const auto& entry : text) {
        const auto& name = entry.first.Scalar();
        const auto& value = entry.second;
        const bool isText = value.IsScalar();
        bool isActive = true;
        // `MakeNode` has already used `from`. The children are created at the end of this function.
        if (name == "from" || (name == "children" && value.IsSequence())) continue;
        if (name == "name" && isText) {
            node.SetName(value.Scalar());
        } else if (name == "tag" && isText) {
            node.SetTag(value.Scalar());
        } else if (name == "layer" && isText) {
            node.SetLayerOfAll(Layers::Number(value.Scalar()));
        } else if (name == "active" && isText && ReadText(BoolType, value.Scalar(), &isActive)) {
            node.SetActive(isActive);
        } else if (name == "size" && value.IsSequence() && value.size() == 2) {
            AddSize(entry.first, value, node);
        } else if (!name.empty() && name[0] >= 'a' && name[0] <= 'z') {
            ReportMistake(entry.first, Format("'{0}' isn't a setting of a node, or its value is invalid", name));
        } else if (const auto component = MakeComponent(entry.first, name, node)) {
            SetLater(component.Get(), &node, name, value);
        }
    }
    // Create the children last, because they get the layer of their parent.
    if (const auto children = text["children"]; children && children.IsSequence()) MakeChildren(children, node, isCopy);
    _node = outerNode;
}

/// Creates the children of a node. In a copied node, changes the children that already exist.
void TemplateReader::MakeChildren(const YAML::Node& text, SceneNode& node, bool isCopy) {
    for (const auto& child : text) {
        // If the copied node already has a child with this name, the text changes that child. A text without a name
        // always adds a new child.
        const auto name = isCopy ? TextAt(child, "name") : std::string_view();
        const auto existing = name.empty() ? Link<SceneNode>() : node.FindChild(name);
        if (!existing) {
            MakeNode(child, &node);
            continue;
        }
        if (child["from"])
            ReportMistake(child["from"], Format("{0} already exists, so it can't have a template", name));
        FillNode(child, *existing, isCopy);
    }
}

/// Returns the component that a template calls `name`. Creates it if the node doesn't have it yet.
Link<Component> TemplateReader::MakeComponent(const YAML::Node& at, std::string_view name, SceneNode& node) {
    // "Text#2" is the second component of the class `Text`. "Text" without a number is the first one.
    const auto [className, number] = SplitName(name);
    const auto* type = FindClass(className, Component::ThisType);
    if (!type || !type->Is(Component::ThisType) || !type->create) {
        ReportMistake(at, Format("there is no component {0}, or several have this name", className));
        return nullptr;
    }
    // The component can exist already: every node starts with a transform, and a copied node has all components of the
    // original.
    if (auto* existing = FindNumbered(node, *type, number)) return existing;
    if (number > 1 && !FindNumbered(node, *type, number - 1)) {
        ReportMistake(at, Format("{0}#{1} must come before it", className, number - 1));
        return nullptr;
    }
    return node.Add(*type);
}

/// Reads the setting `size: [width, height]` of a node. Also sets the preferred size, because a layout group can
/// replace the normal size of its children by their preferred size.
void TemplateReader::AddSize(const YAML::Node& at, const YAML::Node& size, SceneNode& node) {
    const auto add = [&](const char* component, const char* field, const YAML::Node& value) {
        const auto owner = MakeComponent(at, component, node);
        if (owner) SetLater(owner.Get(), &node, component, value, field);
    };
    add("RectTransform", "SizeDelta", size);
    add("LayoutElement", "PreferredWidth", size[0]);
    add("LayoutElement", "PreferredHeight", size[1]);
}

/// Sets the fields of all new components and assets. All nodes exist now, so fields can refer to them.
void TemplateReader::SetAllFields() {
    for (const auto& pending : _pending) {
        const auto& fields = _pendingTexts[pending.textIndex];
        _node = pending.node;
        _currentField = ":" + pending.ownerName;
        if (fields.IsNull()) continue;
        // A node has only one transform. If a template lists both `Transform` and `RectTransform`, the second one has
        // replaced the first one. So the fields of the first one have no effect, which is a mistake in the template.
        if (pending.owner->Counts().isGone) {
            ReportMistake(fields, "another transform has replaced this one, so set the fields there");
            continue;
        }
        // `AddSize` stores each field separately. Then `fields` is only the value, without the name of the field.
        if (!pending.onlyField.empty()) {
            SetField(pending, pending.onlyField, fields, fields);
            continue;
        }
        if (!fields.IsMap()) {
            ReportMistake(fields, "the fields must be written as names and values");
            continue;
        }
        for (const auto& field : fields) SetField(pending, field.first.Scalar(), field.first, field.second);
    }
    _pending.clear();
    _pendingTexts.clear();
    _node = nullptr;
    _currentField.clear();
}

/// Sets one field of a component or an asset. `at` is the place of the field's name in the file. It is used in the
/// message if there is no such field.
void TemplateReader::SetField(const PendingFields& owner, const std::string& name, const YAML::Node& at,
                              const YAML::Node& value) {
    _currentField = ":" + owner.ownerName + "." + name;
    const auto* field = FindField(owner.owner->GetType(), name);
    if (!field) {
        ReportMistake(at, "there is no such field");
        return;
    }
    if (field->IsStored()) {
        ReadValue(value, *field->type, reinterpret_cast<std::byte*>(owner.owner.Get()) + field->offset);
        return;
    }
    // The field has a setter, so it has no memory into which the value could be read. Read it into a variable and pass
    // this to the setter.
    const Variable variable(*field->type);
    if (!ReadValue(value, *field->type, variable.At())) return;
    try {
        field->set(owner.owner.Get(), variable.At());
    } catch (const Exception& e) {
        ReportMistake(value, e.Message());
    }
}

/// Reads a value of any type into `to`. Returns false and reports a mistake if the text doesn't fit.
bool TemplateReader::ReadValue(const YAML::Node& text, const TypeInfo& type, void* to) {
    // An event, such as `OnClick` of a button, is written as the methods that it calls.
    if (&type == &NodeCalls::ThisType) return ReadCalls(text, to);
    // Links and assets are written as paths. `type.refer` is only set if the type is a `Link`.
    if (type.refer || (type.IsReference() && type.Is(EngineAsset::ThisType))) return ReadLink(text, type, to);
    if (type.kind == TypeKind::Optional) {
        if (!text.IsNull()) return ReadValue(text, *type.element, type.emplace(to));
        type.traits->construct(to, 1);  // replaces the old value by an optional without a value
        return true;
    }
    if (type.kind == TypeKind::List) return ReadList(text, type, to);
    if (type.kind == TypeKind::Dictionary) return ReadDictionary(text, type, to);
    if (type.IsReference()) return ReadRecord(text, type, to);
    // A colour is a struct, but is usually written as one text, such as "#375a80". `ReadText` below reads such a text.
    if (type.kind == TypeKind::Struct && !text.IsScalar()) return ReadStruct(text, type, to);
    if (text.IsNull() && type.kind == TypeKind::String) {
        *static_cast<String*>(to) = nullptr;
        return true;
    }
    if (text.IsScalar() && (ReadText(type, text.Scalar(), to) || ReadNamed(type, text.Scalar(), to))) return true;
    // A struct with only one field can be written without the name of the field.
    if (type.kind == TypeKind::Struct && type.members.size() == 1)
        return ReadValue(text, *type.members[0].type, static_cast<std::byte*>(to) + type.members[0].offset);
    return ReportMistake(text, Format("{0} isn't a valid {1}",
                                      text.IsScalar() ? Format("'{0}'", text.Scalar()) : String("this"), type.name));
}

/// Reads a value that is written as a name, for example `Color: Card`. The asset "Config/Looks" contains the values of
/// all names. Returns false if there is no such name, or if its value has the wrong type.
bool TemplateReader::ReadNamed(const TypeInfo& type, const std::string& name, void* to) {
    const auto looks = _store.Load("Config/Looks", NamedValues::ThisType).As<NamedValues>();
    const auto* value = looks && looks->Values ? looks->Values.Find(name) : nullptr;
    return value && ReadText(type, value->View(), to);
}

/// Reads a struct such as a position, written as names and values or as a list of the values.
bool TemplateReader::ReadStruct(const YAML::Node& text, const TypeInfo& type, void* to) {
    if (text.IsMap()) return ReadMembers(text, type, to);
    if (!text.IsSequence() || text.size() > type.members.size())
        return ReportMistake(text,
                             Format("a {0} has {1} values", type.name, static_cast<int32_t>(type.members.size())));
    for (size_t i = 0; i < text.size(); ++i)
        if (!ReadValue(text[i], *type.members[i].type, static_cast<std::byte*>(to) + type.members[i].offset))
            return false;
    return true;
}

/// Reads the fields of a struct or of an object such as an `AnimationTrack`. They are written as names and values.
/// Reports fields that have a setter as mistakes, because only `SetField` calls setters, for components and assets.
bool TemplateReader::ReadMembers(const YAML::Node& text, const TypeInfo& type, void* to) {
    bool isValid = true;
    for (const auto& entry : text) {
        const auto* field = FindField(type, entry.first.Scalar());
        if (!field || !field->IsStored())
            isValid = ReportMistake(entry.first, Format("a {0} has no {1}", type.name, entry.first.Scalar()));
        else
            isValid &= ReadValue(entry.second, *field->type, static_cast<std::byte*>(to) + field->offset);
    }
    return isValid;
}

/// Creates an object that is only the value of a field, such as an `AnimationTrack` of an `AnimationClip`, and reads
/// its fields.
bool TemplateReader::ReadRecord(const YAML::Node& text, const TypeInfo& type, void* to) {
    if (text.IsNull()) {
        SetReference(type, to, nullptr);
        return true;
    }
    // A tag names the class of the object if the field can contain several classes. For example, the list `Behaviours`
    // can contain `!AnimationStatesCallback {}`.
    const auto& tag = text.Tag();
    const auto* wanted = tag.size() > 1 && tag[0] == '!' ? FindClass(std::string_view(tag).substr(1), type) : &type;
    if (!text.IsMap() || !wanted || !wanted->create) return ReportMistake(text, Format("this isn't a {0}", type.name));
    const auto record = Ref<Object>::Adopt(wanted->create());
    if (!type.fromObject(record.Get()))
        return ReportMistake(text, Format("a {0} isn't a {1}", wanted->name, type.name));
    const bool isValid = ReadMembers(text, *wanted, record.Get());
    SetReference(type, to, record);
    return isValid;
}

/// Replaces the list by the items in the template.
bool TemplateReader::ReadList(const YAML::Node& text, const TypeInfo& type, void* to) {
    if (!text.IsNull() && !text.IsSequence()) return ReportMistake(text, "this must be a list");
    type.reset(to);
    bool isValid = true;
    // A `List` consists only of a pointer to its `ListStorage`. So this works for items of any type.
    auto* list = *static_cast<ListStorage**>(to);
    for (const auto& item : text) isValid &= ReadValue(item, *type.element, list->AddDefault());
    // A `CachedList` also has a dictionary to find its items by key. `filled` updates this dictionary.
    if (type.filled) type.filled(to);
    return isValid;
}

/// Replaces the dictionary by the entries in the template.
bool TemplateReader::ReadDictionary(const YAML::Node& text, const TypeInfo& type, void* to) {
    if (!text.IsNull() && !text.IsMap()) return ReportMistake(text, "this must consist of names and values");
    type.reset(to);
    bool isValid = true;
    for (const auto& entry : text) {
        const Variable key(*type.key);
        if (!ReadValue(entry.first, *type.key, key.At())) return false;
        void* value = type.add(to, key.At());
        isValid &=
            value ? ReadValue(entry.second, *type.element, value) : ReportMistake(entry.first, "this key exists twice");
    }
    return isValid;
}

/// Finds a node by a path relative to the current one: `Title`, `../Header` or `/` for the top node.
SceneNode* TemplateReader::FindNode(std::string_view path) const {
    auto* node = const_cast<SceneNode*>(_node);
    if (path.starts_with('/')) {
        while (node && node->Parent()) node = node->Parent().Get();
        path.remove_prefix(1);
    }
    while (node && !path.empty()) {
        const auto name = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        if (name == "..")
            node = node->Parent().Get();
        else if (name != ".")
            node = node->FindChild(name).Get();
    }
    return node;
}

/// Finds a component by a path such as `Header/Title:Text#2`. A path without a colon only leads to a node. In this
/// case, returns the node's first component of type `type`.
Component* TemplateReader::FindComponent(std::string_view path, const TypeInfo* type) const {
    const auto colon = path.find(':');
    const auto* node = FindNode(path.substr(0, colon));
    if (!node) return nullptr;
    if (colon != path.npos) {
        const auto [className, number] = SplitName(path.substr(colon + 1));
        const auto* wanted = FindClass(className, Component::ThisType);
        if (!wanted) return nullptr;
        auto* found = FindNumbered(*node, *wanted, number);
        // A path can also name a base class, such as `Transform` for a `RectTransform`. So if no component has exactly
        // this class, use the first one of a subclass.
        if (!found && number == 1)
            for (const auto& component : node->GetAll<Component>())
                if (!found && component->GetType().Is(*wanted)) found = component.Get();
        return found;
    }
    for (const auto& component : node->GetAll<Component>())
        if (type && type->fromObject(component.Get())) return component.Get();
    return nullptr;
}

/// Reads the path of a node, a component, another template or an asset. Sets the field `to` to the object at this path.
bool TemplateReader::ReadLink(const YAML::Node& text, const TypeInfo& type, void* to) {
    // The field is either a `Link` or a `Ref` to an asset. `type.refer` is null for a `Ref`. `target` is the type of
    // the object to which the field refers.
    const bool isLink = type.refer != nullptr;
    const auto& target = isLink ? *type.element : type;
    const auto setLink = [&](Object* object) {
        if (!isLink) {
            SetReference(type, to, object);
            return true;
        }
        return type.refer(to, object);
    };
    if (text.IsNull()) return setLink(nullptr);
    if (!text.IsScalar()) return ReportMistake(text, "this must be the path of a node, component or resource");
    const String path = text.Scalar();
    const bool isNode = &target == &SceneNode::ThisType;
    Link<Object> found;
    // `!template Shop/Offer` refers to another template, or to a component of its root node. Without this tag, `path`
    // is the path of an asset if the field refers to assets. Otherwise it leads to a node or component of this
    // template.
    if (text.Tag() == "!template") {
        found = _store.Load(path, SceneNode::ThisType);
        if (!found) return ReportMistake(text, Format("there is no template {0}", path));
        if (!isNode) {
            for (const auto& component : found.As<SceneNode>()->GetAll<Component>())
                if (target.fromObject(component.Get())) return setLink(component.Get());
            return ReportMistake(text, Format("the template {0} has no {1}", path, target.name));
        }
    } else if (target.Is(EngineAsset::ThisType)) {
        found = _store.Load(path, target);
        if (!found) return ReportMistake(text, Format("there is no {0} {1}", target.name, path));
    } else {
        found = isNode ? static_cast<Object*>(FindNode(path)) : FindComponent(path, &target);
        if (!found) return ReportMistake(text, Format("there is no {0} at '{1}'", isNode ? "node" : target.name, path));
    }
    return setLink(found.Get()) || ReportMistake(text, Format("'{0}' isn't a {1}", path, target.name));
}

/// Reads the methods that an event calls. `text` describes one call or a list of calls.
bool TemplateReader::ReadCalls(const YAML::Node& text, void* to) {
    if (!text.IsSequence()) return ReadCall(text, to);
    bool isValid = true;
    for (const auto& call : text) isValid &= ReadCall(call, to);
    return isValid;
}

/// Connects an event to a method of a component. The template contains a call such as `Header:Menu.Open`. To pass a
/// constant to the method, write `{call: Header:Menu.Open, with: Constant}`. Otherwise the method gets the argument of
/// the event.
bool TemplateReader::ReadCall(const YAML::Node& text, void* to) {
    const auto path = text.IsScalar() ? std::string_view(text.Scalar()) : TextAt(text, "call");
    if (path.empty())
        return ReportMistake(
            text, "write a call as 'node:Component.Method', or write this as 'call' and its argument as 'with'");
    const auto dot = path.rfind('.');
    const bool namesComponent = dot != path.npos && path.find(':') != path.npos;
    const TypeInfo* const anyType = nullptr;
    const auto component = namesComponent ? FindComponent(path.substr(0, dot), anyType) : nullptr;
    if (!component) return ReportMistake(text, Format("there is no component for '{0}'", path));
    const String method = path.substr(dot + 1);
    const auto* found = component->GetType().FindMember(method);
    if (!found || found->kind != MemberKind::Method)
        return ReportMistake(text, Format("{0} has no method {1}", component->GetType().name, method));
    const bool hasConstant = text.IsMap() && text["with"];
    static_cast<NodeCalls*>(to)->Wire(component, method, hasConstant ? String(TextAt(text, "with")) : String());
    return true;
}

}
