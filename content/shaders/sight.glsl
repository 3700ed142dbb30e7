// What lies between the eye and whom it follows opens up, grain by grain.
#include "grain.glsl"
uniform vec3 eye;
uniform vec4 followed;           // the middle of that person; how far all before him has vanished, or below 0 without one

bool hidesFollowed(vec3 place, float upward)
{
    vec3 sight = followed.xyz - eye, way = place - eye;
    float along = dot(way, sight) / dot(sight, sight);
    if (followed.w < 0.0 || along <= 0.0 || place.y < followed.y - 0.85)
        return false;

    vec3 off = way / along - sight;
    float opened = along > 0.88 ? 0.0 : smoothstep(1.0, 0.7, length(vec2(length(off.xz) * 1.4, off.y * 0.85)));

#ifdef INDOORS
    // The ceiling stays.
    if (place.y < followed.y + 1.6)
        opened = max(opened, followed.w * smoothstep(0.88, 0.75, along));
#else
    // A roof over his head goes with the wall that carries it.
    float end = place.y > followed.y + 0.9 ? 2.2 : 0.88;
    opened = max(opened, followed.w * smoothstep(end, end - 0.13, along));

    // Awnings and stalls would hide the street from an eye that looks down on them.
    if (upward > 0.25 && place.y > followed.y + 0.6)
        opened = max(opened, smoothstep(0.0, 0.25, eye.y - place.y) * smoothstep(1.0, 0.85, along) * smoothstep(3.2, 2.0, length(off)));
#endif
    return grain() < opened;
}
