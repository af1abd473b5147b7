/*
 * Turns the parsed fob files of an asset into scene objects, one tree for each file that isn't an
 * animation, and the animation files into clips. Every import ends up in Run, which for each file
 * lets BeginTree make the objects and then takes nodes off a stack while VisitNode hangs, places
 * and fills them. The current root and component live in members that the next tree overwrites, so
 * work on one tree has to be done before the next begins. FinishAsset and the clips come last,
 * when the bones stand.
 */
#include "character/import/EfaAssetImporter.h"

#include "assets/efa/archive/AssetXMLParser.h"
#include "assets/efa/archive/EfaBundle.h"
#include "assets/fob/AnimationBlock.h"
#include "assets/fob/FobLoader.h"
#include "assets/fob/HierarchyBlock.h"
#include "assets/fob/MaterialBlock.h"
#include "assets/fob/MeshBlock.h"
#include "assets/fob/MorphBlocks.h"
#include "assets/fob/SkinBindingBlock.h"
#include "assets/fob/TransformObjectBlock.h"
#include "character/binding/MorphComponent.h"
#include "character/binding/SkinBindComponent.h"
#include "character/import/AnimationClipBuilder.h"
#include "character/import/EfaLoader.h"
#include "character/import/MeshHelper.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Kovrel::Efa {

using namespace Fob;

// Twist bone first, limb second. Mind the spaces in the keys: the calf and upper arm entries have
// none after the side letter, the forearm ones do.
const OrderedMap<std::string, std::string> EfaAssetImporter::twistBones = {
    {"Bip01 RCalfTwist", "Bip01 R Calf"},      {"Bip01 LCalfTwist", "Bip01 L Calf"},
    {"Bip01 RUpArmTwist", "Bip01 R UpperArm"}, {"Bip01 LUpArmTwist", "Bip01 L UpperArm"},
    {"Bip01 R ForeTwist", "Bip01 R Forearm"},  {"Bip01 L ForeTwist", "Bip01 L Forearm"},
};

const EfaAssetImporter::Options& EfaAssetImporter::ImportOptions::DefaultOptions() {
    static const Options options = std::make_shared<ImportOptions>();
    return options;
}

// The file that is walked: its objects by the ids of their blocks, and what is still to be visited.
struct EfaAssetImporter::Tree {
    const FobLoader& fob;
    const EfaRootComponent::DecodedTextures* textures;
    OrderedMap<int32_t, Ref<SceneObject>> objects;
    // Used as a stack from the back, so the walk goes depth first and takes the last child first:
    // with children A and B, B is visited before A.
    std::vector<std::shared_ptr<HierarchyNode>> open;
    std::unordered_map<int32_t, bool> visited;
    OrderedMap<int32_t, std::shared_ptr<MorphChannel>> morphChannels;
    // Set when the stack has run empty. Until then the destructor removes every object, afterwards
    // just those whose ids were never visited.
    bool finished = false;

    // What no node has reached, or a failed import left behind, would stand in the scene for ever.
    ~Tree() {
        for (auto& [id, object] : objects) {
            if (object && (!finished || !visited.contains(id))) DestroyNow(object.Get());
        }
    }
};

static void RunAll(Routine import) {
    while (import.Advance()) {
    }
}
void EfaAssetImporter::Import(const EfaBundle& efa, Options options) {
    RunAll(ImportStepwise(efa, std::move(options)));
}
void EfaAssetImporter::Import(const EfaLoader& efa, Options options) {
    RunAll(ImportStepwise(efa, std::move(options)));
}
// Source holds bare pointers into the bundle, and the routine keeps working on this importer, so
// both have to live until the last step.
Routine EfaAssetImporter::ImportStepwise(const EfaBundle& efa, Options options) {
    return Run({efa.AssetId, efa.AssetDefinition.get(), &efa.FobLoaders, &efa.DecompressedTextures},
               std::move(options));
}
Routine EfaAssetImporter::ImportStepwise(const EfaLoader& efa, Options options) {
    return Run({efa.AssetId, efa.AssetDefinition.get(), &efa.FobLoaders, &efa.DecompressedTextures},
               std::move(options));
}

Routine EfaAssetImporter::Run(Source source, Options options) {
    importOptions_ = std::move(options);
    assetId_ = source.assetId;
    bool built = false;
    // Of an archive with several models the last one counts, and takes the others along when it goes.
    struct Models {
        std::vector<Ref<SceneObject>> roots;
        ~Models() {
            for (auto& root : roots) {
                if (root) DestroyNow(root.Get());
            }
        }
    } models;
    if (!importOptions_->IgnoreAsset) {
        if (source.fobs->empty()) Log::Error("Cannot find any fob");
        for (auto& fob : *source.fobs) {
            if (fob->isAnimation()) continue;
            Tree tree{*fob, source.textures, {}, {}, {}, {}};
            BeginTree(tree);
            while (!tree.open.empty()) {
                // Taken off the stack before the visit, since VisitNode pushes children onto the
                // same vector and may move its storage.
                auto node = std::move(tree.open.back());
                tree.open.pop_back();
                VisitNode(tree, *node);
                co_await Number(0);
            }
            tree.finished = true;
            if (!fob->rootHierarchy()) continue;
            // Done while component_ still belongs to this tree. With legacy animation the twist
            // bones stay under the parents the file gives them.
            if (!importOptions_->LegacyAnimation) HangTwistBones();
            built = true;
            // From here on Models owns the root, so an error in a later file takes this finished
            // tree away too.
            models.roots.push_back(rootObject_);
        }
    }
    // The last root leaves the list and so survives. With models A, B and C, C is kept as the
    // result and A and B go into its Others.
    if (!models.roots.empty()) models.roots.pop_back();
    if (component_) {
        auto& others = component_->Others;
        others.insert(others.end(), models.roots.begin(), models.roots.end());
        // Others holds them now; without this the destructor of Models would destroy them on
        // return.
        models.roots.clear();
    }
    if (built) FinishAsset(source.definition);
    for (auto& fob : *source.fobs) {
        // Shares ownership of the whole animation block but points at its Tracks, so nothing is
        // copied and the tracks stay alive when the fob is let go.
        if (fob->isAnimation()) FOBTracks.push_back(std::shared_ptr<TrackMap>(fob->AnimBlock, &fob->AnimBlock->Tracks));
    }
    ImportAnimationClips(importOptions_);
}

void EfaAssetImporter::ImportAnimationClips(Options options) {
    // No root means no clips, and the default options have none. The tracks stay in FOBTracks, so
    // a caller can come back later with options that name one.
    if (options->IgnoreAnimation || !options->AnimationRoot) return;
    AnimationClipBuilder builder;
    builder.SetBoneSources(options->HeadComponent, options->BodyComponent, options->EfaComponent);
    builder.CharacterizeBones();
    for (auto& tracks : FOBTracks) {
        RunAll(builder.CreateAnimationClip(*tracks, options->AnimationRoot, assetId_, options->AnimationLayers,
                                           options->WithUnknownLayer, options->CombineLayers, options->LegacyAnimation,
                                           options->StateMachineAnimation));
    }
    auto& made = builder.AnimationContainers;
    AnimationClips.insert(AnimationClips.end(), made.begin(), made.end());
}

void EfaAssetImporter::BeginTree(Tree& tree) {
    auto create = [&](int32_t id, const std::string& name) {
        SceneObject& object = SceneObject::Create(name);
        // Objects start inactive. VisitNode switches on those with exactly one parent, but leaves
        // the root as it is.
        object.SetActive(false);
        tree.objects.Set(id, &object);
    };
    for (auto& [id, block] : tree.fob.toBlockMap) create(id, block->m_resourceName);
    for (auto& [id, block] : tree.fob.voBlockMap) create(id, block->m_resourceName);
    auto& hierarchy = tree.fob.rootHierarchy();
    // Nothing goes onto the stack then, so no node is visited and the destructor of Tree removes
    // the objects made above.
    if (!hierarchy || !hierarchy->rootNode) return Log::Warning("No root hierarchy");
    auto* root = tree.objects.Find(hierarchy->rootNode->resID);
    if (!root) throw FormatError(tree.fob.Filename + ": the topmost node is no object");
    rootObject_ = *root;
    rootObject_->name = Format("{0}:{1}:::{2}", assetId_, tree.fob.Filename, rootObject_->name);
    rootTransform_ = &rootObject_->GetTransform();
    component_ = &rootObject_->AddComponent<EfaRootComponent>();
    component_->AddSkinBindBoneSource(component_);
    component_->MinTextureRes = importOptions_->MinTextureRes;
    component_->TextureMipLevel = importOptions_->TextureMipLevel;
    tree.open.push_back(hierarchy->rootNode);
}

template <class Block>
static void PlaceAs(Transform& transform, const Block& block) {
    transform.SetLocalPosition(block.Pos);
    transform.SetLocalRotation(block.Rot);
    transform.SetLocalScale(block.Scale);
}

// Each node is visited once, also when the file names it in several places.
void EfaAssetImporter::VisitNode(Tree& tree, const HierarchyNode& node) {
    // A missing entry starts as false, so the first visit marks the id and goes on, and a second
    // returns. This also ends the walk when nodes name each other in a circle.
    if (std::exchange(tree.visited[node.resID], true)) return;
    auto* known = tree.fob.blockMap.Find(node.resID);
    BlockResource* block = known ? known->get() : nullptr;
    auto* found = tree.objects.Find(node.resID);
    if (!found || !*found) {
        return Log::Warning(
            Format("Cannot find game object: {0}:::{1}", block ? block->m_resourceName : "", node.resID));
    }
    SceneObject& object = **found;
    SceneObject* parent = nullptr;
    int parents = 0;
    std::string names;
    for (auto& weak : node.parents) {
        auto one = weak.lock();
        auto* above = one ? tree.objects.Find(one->resID) : nullptr;
        if (!above || !*above) continue;
        parent = above->Get();
        constexpr size_t Enough = 100;  // a damaged file names thousands
        // The first name is cut to 100 characters, and further ones are added only while the list
        // is shorter than that, so it ends at 200 at most: 99, a comma and 100.
        if (++parents == 1 || names.size() < Enough)
            names += (names.empty() ? "" : ",") + parent->name.substr(0, Enough);
    }
    if (parents == 1) {
        object.GetTransform().SetParent(&parent->GetTransform(), false);
        if (&object != rootObject_.Get()) object.SetActive(true);
    } else if (parents > 1) {
        Log::Warning(Format("Too many parents: {0} -> {1}", object.name, names));
        component_->Others.push_back(&object);
    }
    if (auto* bone = dynamic_cast<TransformObjectBlock*>(block)) {
        PlaceAs(object.GetTransform(), *bone);
        // Bones are looked up by name, as HangTwistBones does, so a second one of the same name
        // ends the import.
        if (!component_->Bones.Add(bone->m_resourceName, &object.GetTransform())) {
            throw FormatError(assetId_ + ": two bones are named " + bone->m_resourceName);
        }
        // Only bones lead the walk on. The children of a visual object are its mesh, shapes and
        // materials, which CreateVisualObject handles itself.
        for (auto& child : node.children) tree.open.push_back(child);
    } else if (auto* visual = dynamic_cast<VisualObjectBlock*>(block)) {
        PlaceAs(object.GetTransform(), *visual);
        component_->VisualObjects.push_back(&object);
        CreateVisualObject(tree, object, node);
    } else {
        Log::Warning("Cannot process: " + (block ? block->TypeName() : "none"));
    }
}

void EfaAssetImporter::HangTwistBones() {
    for (auto& [twist, limb] : twistBones) {
        auto *bone = component_->Bones.Find(twist), *parent = component_->Bones.Find(limb);
        // Passing true keeps the bone's place in the world while its parent changes, so this has
        // to wait until the walk has placed the bones. A pair with either bone missing is left
        // alone.
        if (bone && *bone && parent && *parent) (*bone)->SetParent(*parent, true);
    }
}

void EfaAssetImporter::FinishAsset(const AssetXMLParser* definition) {
    if (definition) {
        if (!definition->ParentNode.empty()) component_->ParentNode = definition->ParentNode;
        component_->HasHeelHeight = definition->HasHeelHeight;
        component_->HeelHeight = definition->HeelHeight;
        component_->HasShoeHeight = definition->HasShoeHeight;
        component_->ShoeHeight = definition->ShoeHeight;
    }
    component_->CollectComponents();
    component_->ApplySkinBind();
}

// The mesh first, whatever the file's order: shapes and materials need its renderer.
void EfaAssetImporter::CreateVisualObject(Tree& tree, SceneObject& object, const HierarchyNode& node) {
    std::vector<std::shared_ptr<BlockResource>> parts;
    for (auto& child : node.children) {
        if (auto* block = tree.fob.blockMap.Find(child->resID)) parts.push_back(*block);
    }
    auto isMesh = [](auto& part) { return dynamic_cast<MeshBlock*>(part.get()) != nullptr; };
    auto first = std::find_if(parts.begin(), parts.end(), isMesh);
    // Brings the first mesh to the front and keeps the order of the rest: material, shape, mesh
    // becomes mesh, material, shape.
    if (first != parts.end()) std::rotate(parts.begin(), first, first + 1);

    std::shared_ptr<const MeshBlock> mesh;
    for (auto& part : parts) {
        if (auto block = std::dynamic_pointer_cast<MeshBlock>(part)) {
            mesh = block;
            if (importOptions_->IgnoreMesh) continue;
            if (block->skinBindID == MeshBlock::Static) {
                CreateStaticMesh(object, *block);
                continue;
            }
            auto* skin = tree.fob.skinbindBlockMap.Find(int32_t(block->skinBindID));
            // A missing skin binding ends the whole import, while a failing material below costs
            // just that material.
            if (!skin) throw FormatError(assetId_ + ": the mesh " + block->m_resourceName + " has no skin binding");
            CreateSkinnedMesh(object, *block, **skin);
        } else if (auto* channel = dynamic_cast<MorphChannelBlock*>(part.get())) {
            if (mesh && !importOptions_->IgnoreMesh && !importOptions_->IgnoreMorph)
                CreateMorphChannel(tree, object, *channel, mesh);
        } else if (auto* material = dynamic_cast<MaterialBlock*>(part.get())) {
            try {
                CreateVisualObjectMaterial(object, *material, importOptions_->IgnoreTexture ? nullptr : tree.textures);
            } catch (const std::exception& e) {
                Log::Warning(assetId_ + ": the material " + material->m_resourceName + " can't be made: " + e.what());
            }
        }
    }
}

static std::shared_ptr<Mesh> BeginMesh(const MeshBlock& block) {
    auto mesh = std::make_shared<Mesh>();
    mesh->name = block.m_resourceName;
    mesh->MarkDynamic();
    mesh->SetVertices(block.vertexArray);
    mesh->SetUv(block.uvArray);
    mesh->SetUv2(block.uv2Array);
    mesh->SetNormals(block.normalArray);
    mesh->SetTriangles(block.tris);  // and with them the bounds
    return mesh;
}

void EfaAssetImporter::CreateStaticMesh(SceneObject& object, const MeshBlock& block) {
    auto mesh = BeginMesh(block);
    mesh->SetTangents(block.tangentArray);
    // Has to come last: once the mesh is no longer readable, its data can't be changed.
    mesh->UploadMeshData(importOptions_->MakeNonReadable);
    object.AddComponent<MeshFilter>().mesh = mesh;
    object.AddComponent<MeshRenderer>();
}

void EfaAssetImporter::CreateSkinnedMesh(SceneObject& object, const MeshBlock& block, const SkinBindingBlock& skin) {
    auto mesh = BeginMesh(block);
    mesh->SetBindposes(skin.bonePoses);
    auto weights = block.boneWeightArray;
    for (BoneWeight& one : weights) {
        for (size_t i = 0; i < one.bones.size(); ++i) {
            // Valid indices run from 0 to the number of poses less one. With 20 poses, index 25
            // becomes bone 0 with weight 0 and pulls at nothing; a negative index turns huge in
            // the cast and is caught too.
            if (size_t(one.bones[i]) >= skin.bonePoses.size()) one.bones[i] = 0, one.weights[i] = 0;
        }
    }
    mesh->SetBoneWeights(std::move(weights));
    // Reading made them already, away from the main thread; only a skin that moves the mesh asks for new ones.
    if (skin.skinIniMatrix == Mat4(1) && block.uvArray.size() == block.vertexArray.size()) {
        mesh->SetTangents(block.tangentArray);
    } else {
        // Computed from the arrays already set, so it stands after BeginMesh and before the
        // upload. A mesh whose uv count differs from its vertex count comes here too.
        MeshHelper::calculateMeshTangents(*mesh);
    }
    mesh->UploadMeshData(importOptions_->MakeNonReadable);
    auto& renderer = object.AddComponent<SkinnedMeshRenderer>();
    renderer.updateWhenOffscreen = true;
    renderer.sharedMesh = mesh;
    renderer.castShadows = renderer.receiveShadows = false;
    auto& binding = object.AddComponent<SkinBindComponent>();
    binding.boneNames = skin.boneNames;
    binding.bonePoses = skin.bonePoses;
    binding.ResetSkinBind();
}

void EfaAssetImporter::CreateMorphChannel(Tree& tree, SceneObject& object, const MorphChannelBlock& channel,
                                          const std::shared_ptr<const MeshBlock>& mesh) {
    auto made = std::make_shared<MorphChannel>();
    made->Name = channel.channelName;
    made->TargetPercentages = channel.targetPercentageArray;
    for (auto& target : channel.targetArray) made->Targets.push_back({target});
    // A shape belongs to the mesh vertex by vertex, so the counts must agree: one with 500
    // vertices is skipped on a mesh of 480, and the import goes on.
    if (!made->IsValid() || made->VertexCount() != int(mesh->vertexArray.size())) {
        return Log::Warning(assetId_ + ": the shape " + made->Name + " doesn't fit its mesh");
    }
    auto* morph = object.GetComponent<MorphComponent>();
    // The first shape that fits makes the component and later ones join it. The renderer exists by
    // now because the mesh was made first.
    if (!morph) {
        morph = &object.AddComponent<MorphComponent>();
        morph->Renderer = object.GetComponent<Renderer>();
        morph->BaseVertices = Shape(mesh, &mesh->vertexArray);
    }
    tree.morphChannels.Set(channel.m_resourceID(), made);
    morph->AddMorphChannel(made);
    component_->MorphChannelParameters.Add(made->Name, made->ParameterValue);
}

}  // namespace Kovrel::Efa
