// What the device is and can, under the names that the game's data and reports use. Texture support is asked for once
// at start, since the decoders want to know it from any thread.
#pragma once

#include <string>

#include "engine/device/Device.h"
#include "engine/gpu/Graphics.h"

namespace Kovrel {

class SystemInfo {
public:
    SystemInfo();  // asks for every texture format

    static std::string DeviceModel() { return engine::Device::Model(); }
    static std::string DeviceName() { return engine::Device::Name(); }
    static engine::DeviceType DeviceType() { return engine::Device::Type(); }
    static std::string OperatingSystem() { return engine::Device::OperatingSystem(); }
    static int ProcessorCount() { return engine::Device::ProcessorCount(); }
    static std::string ProcessorType() { return DeviceModel(); }
    static int SystemMemorySize();  // in megabytes

    // Numbers that our drivers don't tell are 0.
    static constexpr int GraphicsDeviceID = 0, GraphicsDeviceVendorID = 0, GraphicsMemorySize = 0;
    static constexpr const char* GraphicsDeviceType = "OpenGLES3";
    static std::string GraphicsDeviceName() { return engine::Graphics::Facts().name; }
    static std::string GraphicsDeviceVendor() { return engine::Graphics::Facts().vendor; }
    static std::string GraphicsDeviceVersion() { return engine::Graphics::Facts().version; }
    static int MaxTextureSize() { return engine::Graphics::Facts().maxTextureSize; }
    static bool SupportsTextureFormat(engine::TextureFormat format);

    static bool SupportsAccelerometer() { return engine::Device::SupportsAccelerometer(); }
    static bool SupportsGyroscope() { return engine::Device::SupportsGyroscope(); }
    static bool SupportsLocationService() { return engine::Device::SupportsLocationService(); }
    static bool SupportsVibration() { return engine::Device::SupportsVibration(); }
    // What every device that runs the game can do.
    static constexpr bool Supports3DTextures = true, SupportsImageEffects = true, SupportsInstancing = true,
                          SupportsRenderToCubemap = true, SupportsShadows = true, SupportsVertexPrograms = true,
                          SupportsRenderTextures = true;
    enum class NpotLevel { None, Restricted, Full };
    static constexpr NpotLevel NpotSupport = NpotLevel::Full;  // textures of any size
    static constexpr int SupportsStencil = 1, SupportedRenderTargetCount = 4, GraphicsShaderLevel = 35;
    static constexpr bool SupportsComputeShaders = false, SupportsSparseTextures = false;
    static constexpr int GraphicsPixelFillrate = 0, PointsPerPixel = 1;

    static int Density();  // whole pixels for each point
    static int GetSDKLevel();
    // A hash of what tells this phone from others; the engine's own identifier when that can't be had.
    static std::string DeviceUniqueIdentifier();
};

}  // namespace Kovrel
