#version 330
// People: bones move the vertices. With the word INK it makes the outline, pushed out along the normals.
#ifdef WORLD
#include "light.glsl"
uniform vec4 overlayFade;        // from a place on the resting body to its share of the way, for both below
uniform vec4 overlayFlow;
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
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normalAndShade;   // w below 0: no outline
layout(location = 2) in vec2 place;
layout(location = 3) in vec4 bones;
layout(location = 4) in vec4 weights;

uniform vec4 rows[216];          // three rows a bone
uniform mat4 viewProjection;
uniform vec4 eye;                // w: metres that one pixel covers at a distance of one metre
#ifdef INK
uniform float outline;           // pixels
uniform vec4 noseArea;           // its place in the picture
uniform vec4 outlineColor;       // a coloured outline is wider than ink
#endif

out vec3 world;
out vec3 normal;
out vec2 texel;
out float shade;

void main()
{
    ivec4 b = ivec4(bones + 0.5) * 3;
    vec4 x = rows[b.x] * weights.x + rows[b.y] * weights.y + rows[b.z] * weights.z + rows[b.w] * weights.w;
    vec4 y = rows[b.x + 1] * weights.x + rows[b.y + 1] * weights.y + rows[b.z + 1] * weights.z + rows[b.w + 1] * weights.w;
    vec4 z = rows[b.x + 2] * weights.x + rows[b.y + 2] * weights.y + rows[b.z + 2] * weights.z + rows[b.w + 2] * weights.w;
    vec4 p = vec4(position, 1.0);
#ifdef WORLD
    onBody = vec2(dot(overlayFade, p), dot(overlayFlow, p));
#endif
    world = vec3(dot(x, p), dot(y, p), dot(z, p));
    normal = normalize(vec3(dot(x.xyz, normalAndShade.xyz), dot(y.xyz, normalAndShade.xyz), dot(z.xyz, normalAndShade.xyz)));
    texel = place;
    shade = abs(normalAndShade.w);
#ifdef ROOM
    float low = smoothstep(0.2, 0.9, world.y - feet), high = smoothstep(0.9, 1.6, world.y - feet);
    brightSide = mix(mix(roomLight[0].rgb, roomLight[1].rgb, low), roomLight[2].rgb, high);
    darkSide = mix(mix(roomLight[3].rgb, roomLight[4].rgb, low), roomLight[5].rgb, high);
#elif defined(WORLD)
    inSun = (toSunSpace * vec4(world + normal * 0.07, 1.0)).xyz;
    veil = hazeBefore(world - eye.xyz, 1.0);
#endif
#ifdef INK
    vec3 away = world - eye.xyz;
    float distance = length(away);
    float ink = clamp(outline * eye.w * distance, 0.0006, 0.006 + 0.0006 * distance);
    bool isNose = all(greaterThan(place, noseArea.xy)) && all(lessThan(place, noseArea.zw));
    world += normal * max(ink, 0.018 * outlineColor.a) + away / distance * (isNose ? 0.02 : 0.005);
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
#ifdef INK
    if (normalAndShade.w < 0.0)
        gl_Position = vec4(2.0, 2.0, 2.0, 1.0);   // fine wires are lines themselves
#endif
}
