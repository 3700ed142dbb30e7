// Sunlight in the air of the street: it fills every gap between houses and leaves. Drawn at a quarter of the size.
#include "air.glsl"
#include "shadow.glsl"

uniform mat4 toSunSpace;
uniform vec3 toSun;

const float reach = 70.0;
const int steps = 9;

void main()
{
    vec3 ray = rayHere();
    float seen = min(airHere(), reach);
    vec3 from = (toSunSpace * vec4(eye, 1.0)).xyz, along = (toSunSpace * vec4(ray, 0.0)).xyz;
    float shift = grain();
    float sum = 0.0;
    for (int i = 0; i < steps; i++)
    {
        vec3 at = from + along * (seen * (float(i) + shift) / float(steps));
        vec2 off = abs(at.xy - fineEdge.xy);
        vec4 square = max(off.x, off.y) < fineEdge.z ? fineSquare : coarseSquare;
        sum += texture(stillShadows, vec3((at.xy * square.xy + square.zw) * stillSize.zw, at.z - 0.0005));
    }

    // Dust throws most of the light onward, so beams shine where one looks at the sun.
    float toward = 0.5 + 0.5 * dot(normalize(ray), toSun);
    vec3 s = shining * (sum * seen / float(steps) * (0.25 + 1.75 * toward * toward * toward));
    color = vec4(s / (1.0 + s), 1.0);
}
