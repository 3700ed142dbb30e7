// What lies between the eye and whom it follows opens up, grain by grain.
#include "grain.glsl"
uniform vec3 eye;
uniform vec4 followed;           // the middle of that person; how far all before him has vanished, or below 0 where nothing opens
uniform vec2 floorAt;            // how high the ground lies under the eye and under him
uniform vec4 fronts[4];          // walls that the eye looks through from behind: where they look, how far out they lie, and how far frames stand out of them

uniform vec4 veils[64];          // of things that vanish as a whole: middle and how much has gone, or below 0 where it stays, turned axes, height, the ground and where a tree has only leaves, and the post: its foot, top and width
uniform int veilCount;

#ifdef INDOORS
// How far the furniture has gone that stands here, or so near.
float goneFrom(vec3 place, float near)
{
    float gone = 0.0;
    for (int i = 0; i < veilCount; i++)
    {
        vec3 off = place - veils[i * 4].xyz;
        vec4 turned = veils[i * 4 + 1];
        vec3 inside = abs(vec3(dot(off.xz, turned.xy), off.y * veils[i * 4 + 2].x, dot(off.xz, turned.zw)));
        vec3 edge = 1.0 + near * vec3(length(turned.xy), veils[i * 4 + 2].x, length(turned.zw));
        gone = all(lessThan(inside, edge)) ? max(gone, veils[i * 4].w) : gone;
    }

    return gone;
}
#else
bool stays = false;              // part of a thing of which nothing vanishes

bool isVeil(vec3 place, vec3 normal)
{
    // A car that stands half under a tree stays whole.
    if (followed.w > -0.9 && followed.w < -0.6 && distance(place.xz, followed.xz) < 2.9 && place.y < followed.y + 1.9)
        return false;

    for (int i = 0; i < veilCount; i++)
    {
        vec3 off = place - veils[i * 4].xyz;
        vec4 turned = veils[i * 4 + 1];
        vec3 inside = vec3(dot(off.xz, turned.xy), off.y * veils[i * 4 + 2].x, dot(off.xz, turned.zw));
        // The ground under it stays, with the slanted edges of kerbs.
        bool isGround = normal.y > 0.6 && off.y < veils[i * 4 + 2].y;

        // So does the wall it hangs on or leans against: at the edge of the thing, and looking into it.
        vec4 post = veils[i * 4 + 3];
        vec2 metre = vec2(length(turned.xy), length(turned.zw)), edge = 1.0 - 0.035 * metre;
#ifdef LEAF
        // A piece of a hedge grows over both its ends into the next ones: those are closed where it has gone.
        edge.x -= post.z < -1e6 ? 0.4 * metre.x : 0.0;
#endif
        vec2 outward = vec2(dot(normal.xz, turned.xy), dot(normal.xz, turned.zw)) * sign(inside.xz) / metre;
        bool isWall = (abs(inside.x) > edge.x && outward.x < -0.7) || (abs(inside.z) > edge.y && outward.y < -0.7);

        // Under a crown or an arm there is only the post, with boughs that spread from its upper end: a car that is parked there stays whole.
        isWall = (isWall && post.w > 0.0) || (off.y < post.z && distance(off.xz, post.xy) > post.w + max(0.0, 1.1 * (off.y - post.z + 1.2)));
#ifndef LEAF
        // A crown may reach into a house: the house stays.
        isWall = isWall || dot(off.xz, off.xz) > veils[i * 4 + 2].z * veils[i * 4 + 2].z;
#endif
        if (all(lessThan(abs(inside), vec3(1.0))) && !isGround && !isWall)
        {
            stays = stays || veils[i * 4].w < 0.0;
            if (grain() < veils[i * 4].w)
                return true;
        }
    }

    return false;
}
#endif

bool hidesFollowed(vec3 place, vec3 normal)
{
#ifdef INDOORS
    if (grain() < goneFrom(place, 0.0))
        return true;
#else
    if (isVeil(place, normal))
        return true;
    if (stays)
        return false;
#endif
    vec3 sight = followed.xyz - eye, way = place - eye;
    float along = dot(way, sight) / dot(sight, sight);
#ifdef INDOORS
    // A counter may hide his legs: a hole in it would show that it is hollow.
    bool isLow = place.y < followed.y;
#else
    bool isLow = place.y < followed.y - 0.5;
#endif
    float above = place.y - mix(floorAt.x, floorAt.y, along);
#ifndef INDOORS
    // The wall is seen through from behind: without it its frames, lamps and ledges would hang in the air, and its foot would lie there like a beam.
    bool isFront = false;
    for (int i = 0; i < 4; i++)
        isFront = isFront || abs(dot(place.xz, fronts[i].xy) - fronts[i].z) < fronts[i].w;
    if (isFront && followed.w > 0.0 && along > 0.0 && above > (normal.y < 0.5 ? 0.03 : 0.17))
        return grain() < smoothstep(0.06, 0.95, followed.w);
#endif

    // The ground stays, with its kerbs; what stands on it vanishes down to its foot.
    if (followed.w < 0.0 || along <= 0.0 || (isLow && above < 0.17))
        return false;

#if defined(INDOORS) || defined(MOVED)
    vec3 off = way / along - sight;
    float opened = isLow || along > 0.88 ? 0.0 : smoothstep(1.0, 0.9, length(vec2(length(off.xz) * 2.3, off.y * 0.9)));
#else
    // In the street the lens goes round what hides him for long: a bench or a drum with a bite in it looks broken.
    float opened = 0.0;
#endif

    float before = smoothstep(0.06, 0.95, followed.w) * smoothstep(0.864, 0.856, along);
#ifdef INDOORS
    // The ceiling stays, and whatever stands well beside the way to him: it would be cut in two.
    before *= place.y < followed.y + 1.6 ? smoothstep(1.5, 1.3, length(way - sight * along)) : 0.0;
#endif
    opened = max(opened, before);
    return grain() < opened;
}
