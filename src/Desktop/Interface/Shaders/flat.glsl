void main()
{
    // three.x: 0 from top to bottom, 1 from left to right, 2 a triangle with a colour at each corner.
    if (three.x > 1.5)
    {
        float far = point.x + point.y;
        if (far > 1.0)
        {
            // The other half of the quad.
            discard;
        }

        result = premultiplied(topColor * (1.0 - far) + bottomColor * point.x + lineColor * point.y) * inClip();
        return;
    }

    float share = three.x > 0.5 ? point.x / size.x : point.y / size.y;
    result = premultiplied(mix(topColor, bottomColor, clamp(share, 0.0, 1.0))) * inClip();
}
