#version 330
// People, already moved by their bones. With the word INK it makes the outline, pushed out of the body.
#ifdef WORLD
#include "light.glsl"
out vec2 onBody;
#ifdef ROOM
uniform vec4 roomLight[6];       // on the bright side and on the dark one, each at the legs, the trunk and the head
uniform float feet;
out vec3 brightSide;
out vec3 darkSide;
#else
uniform mat4 toSunSpace;
out vec3 inSun;
out vec4 veil;
#endif
#endif
layout(location = 0) in vec3 body;
layout(location = 1) in vec3 ink;
layout(location = 2) in vec4 normalAndShade;
layout(location = 3) in vec2 place;
layout(location = 4) in vec2 along;             // the light that wanders over the body

uniform mat4 viewProjection;
uniform vec4 eye;

out vec3 world;
out vec3 normal;
out vec2 texel;
out float shade;

void main()
{
#ifdef INK
    world = ink;
#else
    world = body;
#endif
#ifdef WORLD
    onBody = along;
#endif
    normal = normalAndShade.xyz;
    texel = place;
    shade = normalAndShade.w;
#ifdef ROOM
    float low = smoothstep(0.2, 0.9, world.y - feet), high = smoothstep(0.9, 1.6, world.y - feet);
    brightSide = mix(mix(roomLight[0].rgb, roomLight[1].rgb, low), roomLight[2].rgb, high);
    darkSide = mix(mix(roomLight[3].rgb, roomLight[4].rgb, low), roomLight[5].rgb, high);
#elif defined(WORLD)
    inSun = (toSunSpace * vec4(world + normal * 0.07, 1.0)).xyz;
    veil = hazeBefore(world - eye.xyz, 1.0);
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
}
