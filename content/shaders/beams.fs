// Sunlight in the air of the street: it fills every gap between houses and leaves. Drawn at a quarter of the size.
#include "shadow.glsl"
in vec2 place;

uniform sampler2D depth;
uniform vec3 eye;
uniform vec3 cornerRay;          // one metre ahead, in the lower left corner of the picture
uniform vec3 rayRight;
uniform vec3 rayUp;
uniform vec2 nearAndFar;
uniform mat4 toSunSpace;
uniform vec3 toSun;
uniform vec3 shining;

out vec4 color;

const float reach = 70.0;
const int steps = 9;

void main()
{
    vec3 ray = cornerRay + rayRight * place.x + rayUp * place.y;
    float stored = texture(depth, place).r * 2.0 - 1.0;
    float seen = min(2.0 * nearAndFar.x * nearAndFar.y / (nearAndFar.y + nearAndFar.x - stored * (nearAndFar.y - nearAndFar.x)), reach);
    vec3 from = (toSunSpace * vec4(eye, 1.0)).xyz, along = (toSunSpace * vec4(ray, 0.0)).xyz;
    float grain = fract(52.9829 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711, 0.00584))));
    float sum = 0.0;
    for (int i = 0; i < steps; i++)
    {
        vec3 at = from + along * (seen * (float(i) + grain) / float(steps));
        vec2 off = abs(at.xy - fineEdge.xy);
        vec4 square = max(off.x, off.y) < fineEdge.z ? fineSquare : coarseSquare;
        sum += step(at.z - 0.0005, texture(stillShadows, (at.xy * square.xy + square.zw) * stillSize.zw).r);
    }

    // Dust throws most of the light onward, so beams shine where one looks at the sun.
    float toward = 0.5 + 0.5 * dot(normalize(ray), toSun);
    vec3 s = shining * (sum * seen / float(steps) * (0.25 + 1.75 * toward * toward * toward));
    color = vec4(s / (1.0 + s), 1.0);
}
