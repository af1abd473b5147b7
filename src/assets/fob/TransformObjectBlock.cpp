#include "assets/fob/TransformObjectBlock.h"

#include "assets/fob/FobWriter.h"

namespace Kovrel::Fob {

template <class Node>
static void ReadNode(Node& node, FobReader& reader) {
    node.m_resourceName = reader.ReadString();
    reader.ReadTransform(node.m_version, node.Pos, node.Rot, node.Scale);
}
template <class Node>
static void WriteNode(const Node& node, FobWriter& writer) {
    writer.WriteString(node.m_resourceName);
    writer.WriteTransform(node.Pos, node.Rot, node.Scale);
}

void TransformObjectBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    ReadNode(*this, reader);
}
void TransformObjectBlock::SerializeCore(FobWriter& writer) const {
    WriteNode(*this, writer);
}
void VisualObjectBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    ReadNode(*this, reader);
}
void VisualObjectBlock::SerializeCore(FobWriter& writer) const {
    WriteNode(*this, writer);
}

}  // namespace Kovrel::Fob
