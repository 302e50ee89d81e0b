#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/objects/Component.h"

namespace engine {

class Assets;
class Device;
class Documents;
class DrawList;
class GatheredAtlas;
class Input;
class Pointer;

// The objects of one document.
class Scene final : public async::Living {
public:
    ~Scene() override;

    util::Text Name() const { return name_; }
    const Objects& Roots() const { return roots_; }
    Object* FindObject(std::string_view path) const;  // "Engine/Batch": a root, then direct children

    bool IsActive() const { return isActive_; }
    void Activate();  // wakes one that was held back
    void Unload();    // at once

    Object* Search(Reach reach, util::FunctionRef<bool(Object&)> isIt) const;
    template <class T>
    T* GetComponentInScene(Reach reach = Reach::active) const {
        const Object* carrier = Search(reach, [](Object& object) { return object.Get<T>() != nullptr; });
        return carrier ? carrier->Get<T>() : nullptr;
    }

private:
    friend class Object;
    friend class Stage;
    explicit Scene(util::Text name) : name_(name) {}
    void DestroyObjects();

    util::Text name_;
    Objects roots_;
    bool isActive_ = false;
};

// What has its turn in drawing a frame: cameras and canvases, the lowest order first.
class Painter : public Component {
public:
    COMPONENT(Painter, Component)
    virtual void Paint(DrawList& list) = 0;
    virtual float PaintOrder() const = 0;

protected:
    void OnWake() override;  // a subclass with an OnWake of its own must call this
};

// All scenes, and the frame. There is one at a time; it runs on the current async::Loop.
class Stage final : public async::Living {
public:
    struct Setup {
        std::string documents;             // their folder
        const Assets* assets = nullptr;    // tools do without
        Device* device = nullptr;          // else one that shows nothing
        bool skipsUnknownClasses = false;  // for a tool that is not linked with all that documents name
        bool wakesOnlyEngine = false;      // to look at a document without the game
    };

    explicit Stage(Setup setup);
    ~Stage() override;
    static Stage& Current();

    const Assets* GetAssets() const { return setup_.assets; }
    Device& GetDevice() const { return *setup_.device; }
    Documents& GetDocuments() const { return *documents_; }
    GatheredAtlas& GetGatheredAtlas() const { return *gathered_; }
    Input& GetInput() const { return *input_; }
    Pointer& GetPointer() const { return *pointer_; }

    // Input and pointer events, network, OnStart, Update, coroutines, animators, LateUpdate, destruction, layout.
    void RunFrame();
    void Draw(DrawList& list);
    void Present();  // draws into the window, if there is one to see
    const std::vector<Weak<Painter>>& Painters() const { return painters_; }  // in their order, running or not
    void SortPainters();  // happens in every frame; call it if you cannot wait for that

    // Builds the scene now, and wakes it in the next frame; then the task is done. If the document is missing or has a
    // fault, the task fails with an xml::DocumentError.
    Task<Weak<Scene>> LoadScene(util::Text name);
    // Builds the scene now. Nothing in it wakes or shows before Scene::Activate. Throws an xml::DocumentError.
    Scene& PrepareScene(util::Text name);
    // The scene goes in the next frame, and then the task is done. It does not matter if there is no such scene.
    Task<> UnloadScene(util::Text name);
    Scene& CreateScene(util::Text name);  // empty and held back
    // Every object of every scene, at once, and the coroutines that belong to nobody.
    void DestroyEverything();

    Scene* FindScene(std::string_view name) const;                    // the latest
    std::vector<Scene*> Scenes() const;                               // the active ones, in the order of their loading
    const std::vector<Scene*>& AllScenes() const { return scenes_; }  // those held back too; load none during a loop
    Scene& LooseObjects() const { return *scenes_.front(); }

    Object* Search(Reach reach, util::FunctionRef<bool(Object&)> isIt) const;

    // Notes something that looks wrong but does no harm, such as a missing picture. A script's `check` then fails.
    void NoteDefect(std::string_view what);
    std::vector<std::string> TakeDefects() { return std::exchange(defects_, {}); }

    // Ends the program after this frame. The first status counts.
    void Quit(int exitStatus = 0);
    bool IsQuitting() const { return isQuitting_; }
    int ExitStatus() const { return exitStatus_; }

    int targetFrameRate = 60;
    util::Event<> onFrameEnd;  // after the destruction, outside all callbacks
    util::Event<> onQuit;      // the last thing before the scenes go, also when the window is closed

private:
    friend class Component;
    friend class Object;
    friend class Painter;
    friend class Scene;

    bool MayWake(const Component& component) const { return !setup_.wakesOnlyEngine || component.Class().isOfEngine; }
    void Join(Component& component);
    void StartSoon(Component& component) { starting_.push_back(component); }
    void DestroyLater(Object* object) { doomedObjects_.push_back(object); }
    void DestroyLater(Component* component) { doomedComponents_.push_back(component); }
    void FreeLater(async::Living* dead) { dead_.emplace_back(dead); }
    void Forget(Scene& scene);

    void StartComponents();
    void RunStep(Component::Step step, void (Component::*callback)());
    void DestroyDoomed();
    void FreeDead();

    Setup setup_;
    std::unique_ptr<Device> nullDevice_;
    std::vector<Scene*> scenes_;
    std::unique_ptr<DrawList> drawList_;
    std::unique_ptr<GatheredAtlas> gathered_;
    std::unique_ptr<Documents> documents_;
    std::unique_ptr<Input> input_;
    std::unique_ptr<Pointer> pointer_;
    std::vector<Weak<Component>> steps_[Component::kSteps], starting_, doomedComponents_;
    std::vector<Weak<Object>> doomedObjects_;
    std::vector<Weak<Painter>> painters_;
    std::vector<std::unique_ptr<async::Living>> dead_;
    std::vector<std::string> defects_;
    bool isQuitting_ = false;
    int exitStatus_ = 0;
};

}  // namespace engine
