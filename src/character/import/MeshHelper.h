// What can be done to meshes: tangents, without which normal maps show nothing, and for developers' tools finer,
// smoother and duplicated ones.
#pragma once

#include "engine/gpu/Mesh.h"

namespace Kovrel::Efa {

class MeshHelper {
public:
    using Points = std::vector<engine::Vec3>;
    using Indices = std::vector<int32_t>;

    static void calculateMeshTangents(engine::Mesh& mesh);
    static std::shared_ptr<engine::Mesh> DuplicateMesh(const engine::Mesh& mesh) { return mesh.Clone(); }

    // Cuts each edge into `level` pieces; 5 and 7 count as 6 and 8.
    static void Subdivide(engine::Mesh& mesh, int level);
    static void Subdivide4(engine::Mesh& mesh);  // each triangle into four
    static void Subdivide9(engine::Mesh& mesh);

    // Faces that meet at no more than `angle` degrees look like one bent surface.
    static void RecalculateNormals(engine::Mesh& mesh, float angle);

    // Each point goes to the middle of its neighbours. `hcFilter` then pushes it back a little, so that the figure
    // keeps its volume. For small meshes: the time grows with the square of their size.
    static Points laplacianFilter(const Points& sv, const Indices& t);
    static Points hcFilter(const Points& sv, const Points& pv, const Indices& t, float alpha, float beta);
    static Points findAdjacentNeighbors(const Points& v, const Indices& t, const engine::Vec3& vertex);
    static Indices findAdjacentNeighborIndexes(const Points& v, const Indices& t, const engine::Vec3& vertex);
    static bool isVertexExist(const Points& adjacentV, const engine::Vec3& v);

    // Places that agree to a hundredth of a millimetre are one.
    struct VertexKey {
        static constexpr float Tolerance = 100000;
        explicit VertexKey(const engine::Vec3& place);
        int64_t x_, y_, z_;
        friend bool operator==(const VertexKey&, const VertexKey&) = default;
        struct Hash {
            size_t operator()(const VertexKey& key) const;
        };
    };
    // The corners of triangles that lie at one place.
    struct VertexEntry {
        std::vector<int> TriangleIndex, VertexIndex;
        int Count() const { return int(VertexIndex.size()); }
        void Add(int vertIndex, int triIndex) {
            VertexIndex.push_back(vertIndex);
            TriangleIndex.push_back(triIndex);
        }
    };
};

}  // namespace Kovrel::Efa
