// A screen, a widget or a whole scene as a file. It holds the tree of nodes, their components with their fields, and
// which control calls what; designers change it without a compiler. How such a file is written
// stands in content/README.md.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>

#include "engine/scene/SceneObject.h"

namespace engine {

// Marker for components that only work on a rectangle of the user interface: their node gets one.
struct NeedsRectangle {};

class Template {
public:
    // A file of the game's content, "views/HomeView.xml", or any full path. The parsed form is kept for the next time.
    // A mistake throws FormatError as "file:line: reason".
    static const Template& Open(std::string_view file);
    static Template Parse(std::string text, std::string name);
    // The next Open reads the files again.
    static void ForgetAll();

    Template(Template&&) noexcept;
    Template& operator=(Template&&) noexcept;
    ~Template();

    // A new tree. All fields are set before the first created hook runs; the hooks run before the call returns, parents
    // first, in the order of the file. Of a scene with several trees the first is returned, of an empty one none.
    SceneObject* Create(Transform* parent = nullptr) const;

    // Names that stand for a value wherever a field of type T is written: colours, sprites, fonts, textures, sounds.
    // What `find` doesn't know is read as an ordinary value. Fresh ones are looked up for each new object, the others
    // once for each file.
    template <class T>
    static void AddNames(std::function<std::optional<T>(const std::string&)> find, bool fresh = false) {
        AddNames(
            typeid(T),
            [find = std::move(find)](const std::string& name, void* value) {
                std::optional<T> found = find(name);
                if (found) *static_cast<T*>(value) = std::move(*found);
                return found.has_value();
            },
            fresh);
    }

private:
    struct Plan;
    explicit Template(std::unique_ptr<Plan> plan);
    static void AddNames(std::type_index type, std::function<bool(const std::string&, void*)> find, bool fresh);

    std::unique_ptr<Plan> plan_;
};

}  // namespace engine
