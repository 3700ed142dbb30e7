// Scenery: everything with baked light. The words LEAF, WIRE, WINDOW, GLOSS, FAR and WATER make its variants.
#include "light.glsl"
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 facing;
layout(location = 2) in vec2 place;
layout(location = 3) in vec4 color;
layout(location = 4) in vec4 lightFrom;
layout(location = 5) in vec4 lightTo;
layout(location = 6) in vec4 lamps;

uniform mat4 toCube;
uniform mat4 toSunSpace;
uniform vec3 eye;
uniform float bakeBlend;

out vec3 world;
out vec3 normal;
out vec2 texel;
out vec4 tint;                   // alpha: glow
out vec3 ambient;
out vec4 veil;
out vec3 inSun;

void main()
{
    world = position;
    normal = facing.xyz;
    texel = place;
    tint = vec4(color.rgb, 1.0 - color.a);
    vec3 fromEye = world - eye;
#ifdef WIRE
    world += normal * length(fromEye) * 0.00032;
#endif
    vec4 light = mix(lightFrom, lightTo, bakeBlend);
    ambient = ambientAt(normal, light.a) + light.rgb * light.rgb * (4.0 * bakeAndLamps.x) + lamps.rgb * lamps.rgb * (4.0 * bakeAndLamps.y);
#ifdef FAR
    veil = hazeBefore(fromEye, 0.66);
#else
    veil = hazeBefore(fromEye, 1.0);
#endif
    inSun = (toSunSpace * vec4(world + normal * 0.05, 1.0)).xyz;
    gl_Position = toCube * vec4(world, 1.0);
}
