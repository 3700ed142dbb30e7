uniform sampler2D letters;
uniform sampler2D distances;

// three.x: 0 a box, 1 small letters as they are, 2 letters by distance, 3 what lies behind those.
float far(vec2 at)
{
    // Outside of its place on the page lie others.
    return texture(distances, clamp(at, two.xy, two.zw)).r;
}

void main()
{
    float clip = inClip();
    if (three.x < 0.5)
    {
        float d = box(point - size * 0.5, size * 0.5, one);
        float share = two.w > 0.5 ? point.x / size.x : point.y / size.y;
        vec4 fill = premultiplied(mix(topColor, bottomColor, clamp(share, 0.0, 1.0)));
        if (two.x > 0.0)
        {
            float inLine = clamp(d + two.x + 0.5, 0.0, 1.0);
            vec4 line = premultiplied(lineColor);
            fill = mix(fill, line + fill * (1.0 - line.a), inLine);
        }

        result = fill * clamp(0.5 - d, 0.0, 1.0) * clip;
        return;
    }

    vec4 color = mix(topColor, bottomColor, clamp((point.y - three.z) / max(three.w, 1.0), 0.0, 1.0));
    if (three.x < 1.5)
    {
        result = premultiplied(color) * texture(letters, mix(two.xy, two.zw, point / size)).r * clip;
        return;
    }

    // one: the first texel, texels for a pixel, and what rim and depth measure in pixels. three.y: softness of the shadow.
    vec2 page = vec2(textureSize(distances, 0));
    vec2 at = (one.xy + point * one.z) / page;
    float d = far(at) / one.z;
    if (three.x < 2.5)
    {
        result = premultiplied(color) * clamp(d + 0.5, 0.0, 1.0) * clip;
        return;
    }

    vec4 sum = vec4(0.0);
    if (three.y > 0.0)
    {
        float near = clamp(1.0 + d / three.y, 0.0, 1.0);
        sum = premultiplied(behindColor) * near * near * (3.0 - 2.0 * near);
    }

    float rim = floor(one.w / 64.0) / 8.0;
    float depth = mod(one.w, 64.0);
    if (depth > 0.0)
    {
        float nearest = d;
        int steps = int(ceil(depth / 1.5));
        for (int i = 1; i <= steps; i++)
        {
            vec2 shift = vec2(0.8, 1.0) * depth * float(i) / float(steps);
            nearest = max(nearest, far(at - shift * one.z / page) / one.z);
        }

        vec4 block = premultiplied(behindColor) * clamp(nearest + rim + 0.5, 0.0, 1.0);
        sum = block + sum * (1.0 - block.a);
    }

    if (rim > 0.0)
    {
        vec4 around = premultiplied(lineColor) * clamp(d + rim + 0.5, 0.0, 1.0);
        sum = around + sum * (1.0 - around.a);
    }

    result = sum * clip;
}
