/*
 * Turns a parsed XML document into one tree of elements with its includes resolved. Read copies
 * each element with its line and scope and hands a child called include to Include, which reads
 * the other file the same way and lets Refine lay the include's own attributes, text and children
 * over it. Elements and attributes keep the scope they were written in, so a merged tree still
 * tells which file a value came from.
 */
#include "engine/scene/TemplateSource.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace engine {

const TemplateElement::Attribute* TemplateElement::Find(std::string_view attribute) const {
    for (const Attribute& one : attributes) {
        if (one.name == attribute) return &one;
    }
    return nullptr;
}
std::string TemplateElement::Get(std::string_view attribute) const {
    const Attribute* found = Find(attribute);
    return found ? found->value : "";
}

void FailAt(const TemplateScope& scope, int line, const std::string& reason) {
    throw FormatError(scope.file + ":" + std::to_string(line) + ": " + reason);
}

namespace {

struct Reader {
    std::vector<std::unique_ptr<TemplateScope>>& scopes;
    int depth = 0;

    TemplateScope* NewScope(const std::string& file) {
        // Each use of a file gets its own scope. Elements hold raw pointers to it; these survive
        // the growth of the vector because the scopes themselves stay put on the heap.
        return scopes.emplace_back(std::make_unique<TemplateScope>(TemplateScope{file})).get();
    }

    TemplateElement Read(const XmlElement& xml, TemplateScope* scope) {
        TemplateElement element{xml.name, xml.text, {}, {}, xml.line, scope};
        for (auto& [name, value] : xml.attributes) element.attributes.push_back({name, value, xml.line, scope});
        for (const XmlElement& child : xml.children) {
            TemplateElement read = Read(child, scope);
            // The include's own children are resolved by now, so includes may also stand inside an
            // include.
            element.children.push_back(read.name == "include" ? Include(std::move(read)) : std::move(read));
        }
        return element;
    }

    // The other file's tree, changed by what stands in the include.
    TemplateElement Include(TemplateElement use) {
        const auto* file = use.Find("file");
        if (!file) FailAt(*use.scope, use.line, "include needs a file");
        // Relative to the file in which the include is written, not to the outermost one.
        std::string path = Files::Join(Files::Folder(use.scope->file), file->value);
        if (Files::Extension(path).empty()) path += ".xml";
        if (!Files::Exists(path)) FailAt(*use.scope, use.line, "there is no file " + path);
        // Counts files nested in each other, not includes in total: sixteen levels pass, the
        // seventeenth fails, which ends a circle of files.
        if (++depth > 16) FailAt(*use.scope, use.line, path + " includes itself");
        TemplateElement tree = Read(XmlDocument::Open(path).root, NewScope(path));
        --depth;
        if (!tree.IsNode()) FailAt(*use.scope, use.line, path + " holds no node to include");
        // What remains is laid over the topmost node, so a name given here renames that node.
        std::erase_if(use.attributes, [](const auto& attribute) { return attribute.name == "file"; });
        Refine(tree, std::move(use));
        return tree;
    }

    // A node inside an include goes on with the node of that name, a component with the one that the node has.
    static void Refine(TemplateElement& tree, TemplateElement change) {
        for (auto& attribute : change.attributes) {
            auto same = std::find_if(tree.attributes.begin(), tree.attributes.end(),
                                     [&](const auto& known) { return known.name == attribute.name; });
            // Replaced as a whole, so line and scope now point to the including file.
            if (same != tree.attributes.end()) {
                *same = std::move(attribute);
            } else {
                tree.attributes.push_back(std::move(attribute));
            }
        }
        if (!change.text.empty()) tree.text = std::move(change.text);
        for (auto& child : change.children) {
            TemplateElement* known = nullptr;
            if (child.IsNode()) {
                known = FindNode(tree, child.Get("name"));
            } else if (tree.IsNode()) {
                // Keeps the first component of that name. Below a component nothing is matched
                // this way, and such children are appended.
                for (auto& one : tree.children) known = known || one.name != child.name ? known : &one;
            }
            if (!known) {
                tree.children.push_back(std::move(child));
                continue;
            }
            if (child.IsNode()) std::erase_if(child.attributes, [](const auto& one) { return one.name == "name"; });
            Refine(*known, std::move(child));
        }
    }

    static TemplateElement* FindNode(TemplateElement& tree, const std::string& name) {
        if (name.empty()) return nullptr;
        // Direct children win over deeper ones, even over those below an earlier sibling. An
        // unnamed node matches nothing and is added as a new one.
        for (auto& child : tree.children) {
            if (child.IsNode() && child.Get("name") == name) return &child;
        }
        for (auto& child : tree.children) {
            TemplateElement* found = child.IsNode() ? FindNode(child, name) : nullptr;
            if (found) return found;
        }
        return nullptr;
    }
};

}  // namespace

TemplateElement ReadTemplateSource(const XmlDocument& document, std::vector<std::unique_ptr<TemplateScope>>& scopes) {
    Reader reader{scopes};
    return reader.Read(document.root, reader.NewScope(document.name));
}

}  // namespace engine
