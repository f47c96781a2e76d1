#pragma once

#include <string>
#include <vector>

#include "base/List.h"
#include "engine/EngineAsset.h"
#include "engine/nodes/SceneNode.h"

namespace YAML {
class Node;
}

namespace vantrel {

class ResourceStore;

/// Makes nodes and assets of a template's text, which is YAML. A mistake is noted with file, line, node and field; the
/// rest is made all the same.
class TemplateReader {
public:
    /// On any thread. Throws for a text that isn't YAML, with file and line.
    static Ref<Object> Parse(const String& file, const std::string& text);

    /// The asset's class if the text tells one and not a node; otherwise null.
    static const TypeInfo* AssetClass(const Object& parsed);

    /// Nodes and assets that aren't named otherwise have the file's name.
    TemplateReader(const String& file, ResourceStore& store);
    ~TemplateReader();

    /// `made` gets the template before its fields are set, so that templates may refer to one another.
    Ref<SceneNode> ReadNode(const Object& parsed, const Action<const Ref<SceneNode>&>& made);
    List<Ref<SceneNode>> ReadNodes(const Object& parsed);
    Ref<EngineAsset> ReadAsset(const Object& parsed, const TypeInfo& type);

    const std::vector<String>& Mistakes() const noexcept { return _mistakes; }

private:
    /// A component or asset whose fields wait until all nodes are there.
    struct Waiting {
        Ref<Object> owner;
        SceneNode* node;
        std::string name;  // as written: "Text#2"
        size_t fields;     // in `_fields`
    };

    /// How much a template holds.
    struct Extent {
        int32_t Nodes = 1, Levels = 1;
        static Extent Of(const SceneNode& node);
    };

    /// Throws when what is added makes the template larger than any should be.
    void CheckSize(const YAML::Node& at, const Extent& added, const SceneNode* parent);
    Ref<SceneNode> MakeNode(const YAML::Node& text, SceneNode* parent);
    void FillNode(const YAML::Node& text, SceneNode& node, bool isCopy);
    void MakeChildren(const YAML::Node& text, SceneNode& node, bool isCopy);
    Link<Component> MakeComponent(const YAML::Node& at, std::string_view name, SceneNode& node);
    void SetAllFields();
    void SetField(const Waiting& owner, const YAML::Node& name, const YAML::Node& value);
    bool ReadValue(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadLink(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadNamed(const TypeInfo& type, const std::string& name, void* to);
    bool ReadStruct(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadRecord(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadList(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadDictionary(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadMembers(const YAML::Node& text, const TypeInfo& type, void* to);
    bool ReadCalls(const YAML::Node& text, void* to);
    bool ReadCall(const YAML::Node& text, void* to);
    SceneNode* FindNode(std::string_view path) const;
    Component* FindComponent(std::string_view path, const TypeInfo* type) const;
    /// Always false, for the caller to give on.
    bool Mistake(const YAML::Node& at, std::string_view what);

    const String _file;
    ResourceStore& _store;
    std::vector<Waiting> _waiting;
    std::vector<YAML::Node> _fields;
    std::vector<String> _mistakes;
    int32_t _nodes = 0;  // made so far
    // Where the reader is, for mistakes and for paths.
    const SceneNode* _node = nullptr;
    std::string _place;
};

}
